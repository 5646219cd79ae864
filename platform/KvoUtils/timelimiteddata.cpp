/*
 * Keeps named records, each with an expiry, in one map that is read from the settings when
 * instance() is first called. Changes stay in memory until saveData() drops what has expired and
 * writes the rest.
 */
#include "timelimiteddata.h"

#include <KvoBase/kvosettings.h>

#include <QDateTime>

namespace {

const QString Setting = QStringLiteral("TimeLimitedData");
enum Value { Name, Expiry };

bool isOver(const QVariant &record)
{
    // A key without a record gives an invalid time, which counts as earlier than now, so GetData()
    // returns an empty name for it, too.
    return record.toList().value(Expiry).toDateTime() <= QDateTime::currentDateTimeUtc();
}

} // namespace

TimeLimitedData *TimeLimitedData::instance()
{
    static TimeLimitedData data;
    return &data;
}

TimeLimitedData::TimeLimitedData()
    : m_records(KvoSettings::instance()->getSetting(Setting, {}).toMap())
{ }

void TimeLimitedData::SetData(const QString &key, const QString &name, quint64 minutes, quint64 folderId,
    int inOrganisation, quint64 schoolId)
{
    const QDateTime expiry = QDateTime::currentDateTimeUtc().addSecs(static_cast<qint64>(minutes) * 60);
    m_records.insert(key, QVariantList{name, expiry, folderId, inOrganisation, schoolId});
}

void TimeLimitedData::saveData()
{
    // erase() already gives the next record, so the loop itself must not advance.
    for (auto record = m_records.begin(); record != m_records.end();)
        record = isOver(*record) ? m_records.erase(record) : record + 1;
    KvoSettings::instance()->setSetting(Setting, m_records, true);
}

QString TimeLimitedData::GetData(const QString &key) const
{
    const QVariant record = m_records.value(key);
    return isOver(record) ? QString() : record.toList().value(Name).toString();
}
