#include "unsenttext.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/ownfiles.h>
#include <KvoBase/wholefile.h>

#include <QFile>
#include <QJsonDocument>

UnsentText::UnsentText(const QString &name)
{
    const OwnFiles files(QStringLiteral("unsent")); // never tidied up: there is no other copy
    for (const QString &left : files.find(name, QStringLiteral("*.json"))) {
        m_path = left;
        lock();
        if (m_lock)
            return;
    }
    m_path = files.path(name, KvoBaseUtils::createUuid() + QStringLiteral(".json"));
}

void UnsentText::lock()
{
    m_lock = std::make_unique<ProgramLock>(m_path + QStringLiteral(".lock"));
    if (!m_lock->isHeld())
        m_lock.reset();
}

QJsonObject UnsentText::read() const
{
    return m_lock ? QJsonDocument::fromJson(WholeFile::read(m_path)).object() : QJsonObject();
}

bool UnsentText::keep(const QJsonObject &text)
{
    if (text.isEmpty()) {
        if (m_lock)
            QFile::remove(m_path);
        m_lock.reset();
        return true;
    }
    if (!m_lock)
        lock();
    return WholeFile::writeUnsynced(m_path, QJsonDocument(text).toJson(QJsonDocument::Compact));
}
