#include "onlinedocument.h"

#include "clouddata.h"

#include <KvoBase/wholefile.h>

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QJsonDocument>
#include <QUrl>
#include <QUuid>

#include <map>
#include <memory>
#include <optional>

namespace {

constexpr int MostLetters = 2'000'000; // several may have filled it at once
constexpr int MostParts = 10'000; // of an edit
constexpr qint64 MostPartsToFit = 1'000'000; // a moment's work
constexpr int LongestName = 100;
constexpr qint64 PauseMs = 5 * 60 * 1000; // after it a new version begins
constexpr int MuchText = 40; // letters: who takes so many away at once begins one, too
const QString Suffix = QStringLiteral(".edoc");
const QString RecordSuffix = QStringLiteral(".record");

QString sampleFolder()
{
    return QCoreApplication::applicationDirPath() + QStringLiteral("/../samples/documents/disk");
}

// Nothing when the edit doesn't fit the text.
std::optional<QString> edited(const QString &text, const QJsonArray &edit)
{
    QString result;
    int at = 0;
    for (const QJsonValue &part : edit) {
        if (part.isString()) {
            if (part.toString().isEmpty())
                return {};
            result += part.toString();
            continue;
        }
        const int length = part.toInt();
        if (length == 0 || qAbs(qint64(length)) > text.size() - at)
            return {};
        if (length > 0)
            result += text.midRef(at, length);
        at += qAbs(length);
    }
    result += text.midRef(at);
    if (result.size() > MostLetters)
        return {};
    return result;
}

// Letters that stay, or negative ones that go.
void addLetters(QJsonArray &edit, qint64 letters)
{
    const qint64 last = edit.isEmpty() ? 0 : edit.last().toInt(); // 0: new letters
    if (last != 0 && (last > 0) == (letters > 0))
        edit.replace(edit.size() - 1, last + letters);
    else
        edit.append(letters);
}

// The edit as it is after another one of the same text: the page's after() in edits.js, which has to come to
// the same. isFirst: its new letters come before the other's at the same place.
QJsonArray after(const QJsonArray &edit, const QJsonArray &other, bool isFirst)
{
    QJsonArray result;
    int next = 0; // part of the other
    qint64 passed = 0; // letters of it
    const auto passNewLetters = [&] {
        for (; next < other.size() && other[next].isString(); ++next)
            addLetters(result, other[next].toString().size());
    };
    for (const QJsonValue &part : edit) {
        if (part.isString()) {
            if (!isFirst)
                passNewLetters();
            result.append(part);
            continue;
        }
        for (qint64 length = part.toInt(); length != 0;) {
            passNewLetters();
            const bool hasMore = next < other.size();
            const qint64 others = hasMore ? other[next].toInt() : qAbs(length);
            const qint64 shared = hasMore ? qMin(qAbs(length), qAbs(others) - passed) : others;
            if (others > 0)
                addLetters(result, length > 0 ? shared : -shared);
            length -= length > 0 ? shared : -shared;
            passed += shared;
            if (hasMore && passed == qAbs(others)) {
                ++next;
                passed = 0;
            }
        }
    }
    return result;
}

QJsonArray editOf(const QJsonObject &change)
{
    return change.value(QStringLiteral("edit")).toArray();
}

int lettersTakenBy(const QJsonObject &change)
{
    int letters = 0;
    for (const QJsonValue &part : editOf(change))
        letters += qMax(0, -part.toInt());
    return letters;
}

qint64 timeOf(const QJsonObject &change)
{
    return qint64(change.value(QStringLiteral("time")).toDouble());
}

std::map<QString, std::unique_ptr<OnlineDocument>> &documents()
{
    thread_local std::map<QString, std::unique_ptr<OnlineDocument>> open;
    return open;
}

} // namespace

OnlineDocument::OnlineDocument(const QString &key)
    : m_key(key)
    , m_folder(folder())
{ }

QString OnlineDocument::folder()
{
    return CloudData::path(QStringLiteral("documents"));
}

QStringList OnlineDocument::keys()
{
    const QStringList documents{QLatin1Char('*') + Suffix};
    return QDir(folder()).entryList(documents, QDir::Files)
        + QDir(sampleFolder()).entryList(documents, QDir::Files);
}

OnlineDocument *OnlineDocument::create(const QString &name, const QString &authorUid)
{
    const QString key = QUuid::createUuid().toString(QUuid::WithoutBraces) + Suffix;
    std::unique_ptr<OnlineDocument> document(new OnlineDocument(key));
    const QJsonObject record{{QStringLiteral("kvoFileType"), QStringLiteral("kvo-edoc")},
        {QStringLiteral("name"), QString(name.left(LongestName) + Suffix)}, {QStringLiteral("fileKey"), key},
        {QStringLiteral("path"), document->page()}, {QStringLiteral("authorUid"), authorUid},
        {QStringLiteral("createdAt"), QDateTime::currentMSecsSinceEpoch()}};
    // The record first: without it the disk would list a file like others.
    if (!QDir().mkpath(folder()) || !document->keepRecord(record)
        || !WholeFile::write(folder() + QLatin1Char('/') + key, {}))
        return nullptr;
    return (documents()[key] = std::move(document)).get();
}

OnlineDocument *OnlineDocument::find(const QString &key)
{
    const auto known = documents().find(key);
    if (known != documents().end())
        return known->second.get();
    if (!key.endsWith(Suffix) || key.contains(QLatin1Char('/')))
        return nullptr;

    // A damaged one isn't the sample again: what the class has written there would be overwritten.
    const bool isSample = !QFile::exists(folder() + QLatin1Char('/') + key + RecordSuffix);
    std::unique_ptr<OnlineDocument> document(new OnlineDocument(key));
    if (!document->load(isSample ? sampleFolder() : folder()))
        return nullptr;
    return (documents()[key] = std::move(document)).get();
}

// --- Its files

bool OnlineDocument::load(const QString &folder)
{
    const QString path = folder + QLatin1Char('/') + m_key;
    m_record = QJsonDocument::fromJson(WholeFile::read(path + RecordSuffix)).object();
    if (m_record.isEmpty())
        return false;

    m_folder = folder;
    const QByteArray content = WholeFile::read(path);
    int wholeLines = 0;
    for (int end; (end = content.indexOf('\n', wholeLines)) >= 0; wholeLines = end + 1) {
        const QJsonObject change
            = QJsonDocument::fromJson(content.mid(wholeLines, end - wholeLines)).object();
        const std::optional<QString> text = edited(m_text, editOf(change));
        if (change.isEmpty() || !text)
            return false; // damaged: nobody is to write on from here
        m_text = *text;
        m_numbers[change.value(QStringLiteral("client")).toString()]
            = change.value(QStringLiteral("number")).toInt();
        m_changes.append(change);
    }
    if (wholeLines < content.size()) // the cloud ended in the middle of a change, which its client still has
        QFile::resize(path, wholeLines);
    return true;
}

bool OnlineDocument::moveHome()
{
    if (m_folder == folder())
        return true;
    const QString from = m_folder + QLatin1Char('/') + m_key;
    const QString to = folder() + QLatin1Char('/') + m_key;
    if (!QDir().mkpath(folder()) || !WholeFile::write(to, WholeFile::read(from))
        || !WholeFile::write(to + RecordSuffix, WholeFile::read(from + RecordSuffix)))
        return false;
    m_folder = folder();
    return true;
}

bool OnlineDocument::keepRecord(const QJsonObject &record)
{
    if (!moveHome()
        || !WholeFile::write(
            m_folder + QLatin1Char('/') + m_key + RecordSuffix, QJsonDocument(record).toJson()))
        return false;
    m_record = record;
    return true;
}

// --- What it is

QString OnlineDocument::page() const
{
    return QStringLiteral("/client/document/?key=") + QString::fromLatin1(QUrl::toPercentEncoding(m_key));
}

QString OnlineDocument::name() const
{
    QString name = m_record.value(QStringLiteral("name")).toString();
    name.chop(Suffix.size());
    return name;
}

QString OnlineDocument::authorUid() const
{
    return m_record.value(QStringLiteral("authorUid")).toVariant().toString();
}

qint64 OnlineDocument::createdAt() const
{
    return qint64(m_record.value(QStringLiteral("createdAt")).toDouble());
}

bool OnlineDocument::mayWrite(const QString &uid) const
{
    return uid == authorUid() || !m_record.value(QStringLiteral("isClosed")).toBool();
}

QJsonArray OnlineDocument::changesSince(int revision) const
{
    QJsonArray changes;
    for (int i = qMax(0, revision); i < m_changes.size(); ++i)
        changes.append(m_changes.at(i));
    return changes;
}

QVector<OnlineDocument::Version> OnlineDocument::versions() const
{
    QVector<Version> versions;
    for (int i = 1; i < m_changes.size(); ++i) {
        const QJsonObject &last = m_changes.at(i - 1);
        const QJsonObject &next = m_changes.at(i);
        if (timeOf(next) - timeOf(last) >= PauseMs || lettersTakenBy(next) >= MuchText)
            versions.append({i, timeOf(last), last.value(QStringLiteral("author")).toString()});
    }
    return versions;
}

QString OnlineDocument::textAt(int revision) const
{
    QString text;
    for (int i = 0; i < qMin(revision, m_changes.size()); ++i)
        text = edited(text, editOf(m_changes.at(i))).value_or(text);
    return text;
}

// --- Changes

bool OnlineDocument::setOpen(bool isOpen)
{
    QJsonObject record = m_record;
    record.insert(QStringLiteral("isClosed"), !isOpen);
    return record == m_record || keepRecord(record);
}

bool OnlineDocument::rename(const QString &name, const QString &uid)
{
    QJsonObject record = m_record;
    record.insert(QStringLiteral("name"), QString(name.left(LongestName) + Suffix));
    if (!keepRecord(record))
        return false;
    m_renamedBy = uid;
    return true;
}

bool OnlineDocument::write(
    const QString &client, int number, int revision, QJsonArray edit, const Author &author, bool begins)
{
    if (revision < 0 || revision > m_changes.size() || number <= m_numbers.value(client))
        return true;
    if (edit.size() > MostParts)
        return false;
    qint64 partsToFit = 0;
    for (int i = revision; i < m_changes.size(); ++i)
        partsToFit += edit.size() + editOf(m_changes.at(i)).size();
    if (partsToFit > MostPartsToFit)
        return true; // the client hears of those changes now, and sends what fits them
    for (int i = revision; i < m_changes.size(); ++i)
        edit = after(edit, editOf(m_changes.at(i)), !begins);
    const std::optional<QString> text = edited(m_text, edit);
    if (!text || !moveHome())
        return false;

    const QJsonObject change{{QStringLiteral("time"), QDateTime::currentMSecsSinceEpoch()},
        {QStringLiteral("uid"), author.uid}, {QStringLiteral("author"), author.name},
        {QStringLiteral("client"), client}, {QStringLiteral("number"), number},
        {QStringLiteral("edit"), edit}};
    const QByteArray line = QJsonDocument(change).toJson(QJsonDocument::Compact) + '\n';
    QFile file(m_folder + QLatin1Char('/') + m_key);
    if (!file.open(QIODevice::Append | QIODevice::Unbuffered))
        return false;
    const qint64 size = file.size();
    if (file.write(line) != line.size()) {
        file.resize(size);
        return false;
    }
    m_text = *text;
    m_numbers[client] = number;
    m_changes.append(change);
    return true;
}
