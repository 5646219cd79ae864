#include "onlinedocument.h"

#include "clouddata.h"
#include "coursewarefolder.h"

#include <KvoBase/wholefile.h>

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QJsonDocument>
#include <QThreadPool>
#include <QUrl>
#include <QUuid>

#include <cerrno>
#include <climits>
#include <future>
#include <map>

#include <unistd.h>

namespace {

constexpr int MostParts = 10'000; // of an edit
constexpr qint64 MostPartsToFit = 1'000'000; // a moment's work
constexpr int LongestName = 100;
constexpr int KeptStep = 1000; // changes from one kept state to the next
const QString Suffix = QStringLiteral(".edoc");
const QString RecordSuffix = QStringLiteral(".record");

QString sampleFolder()
{
    return QCoreApplication::applicationDirPath() + QStringLiteral("/../samples/documents/disk");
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
// the same. Without it only edits of the newest text would count, and while others write a member with a slow
// line never has that. isFirst: its new letters come before the other's at the same place.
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

QString OnlineDocument::keyOf(quint64 id)
{
    for (const QString &folder : {folder(), sampleFolder()}) {
        for (const QString &key : QDir(folder).entryList({QLatin1Char('*') + Suffix}, QDir::Files)) {
            if (CoursewareFolder::idOf(key) == id)
                return key;
        }
    }
    return QString();
}

OnlineDocument *OnlineDocument::create(const QString &name, const QString &authorUid, bool isOfClass)
{
    const QString key = QUuid::createUuid().toString(QUuid::WithoutBraces) + Suffix;
    std::unique_ptr<OnlineDocument> document(new OnlineDocument(key));
    const QJsonObject record{{QStringLiteral("kvoFileType"), QStringLiteral("kvo-edoc")},
        {QStringLiteral("name"), QString(name.left(LongestName) + Suffix)}, {QStringLiteral("fileKey"), key},
        {QStringLiteral("path"), document->page()}, {QStringLiteral("authorUid"), authorUid},
        {QStringLiteral("isOfClass"), isOfClass},
        {QStringLiteral("createdAt"), QDateTime::currentMSecsSinceEpoch()}};
    // The record first: without it the disk would list a file like others.
    if (!QDir().mkpath(folder()) || !document->keepRecord(record)
        || !WholeFile::write(folder() + QLatin1Char('/') + key, {}))
        return nullptr;
    return (documents()[key] = std::move(document)).get();
}

std::unique_ptr<OnlineDocument> OnlineDocument::read(const QString &key)
{
    if (!key.endsWith(Suffix) || key.contains(QLatin1Char('/')))
        return nullptr;
    // One that is damaged, or can't be read for a moment, isn't the sample again: what the class has written
    // there would be overwritten.
    const QByteArray record = QFile::encodeName(folder() + QLatin1Char('/') + key + RecordSuffix);
    const bool isSample = access(record.constData(), F_OK) != 0 && errno == ENOENT;
    std::unique_ptr<OnlineDocument> document(new OnlineDocument(key));
    return document->load(isSample ? sampleFolder() : folder()) ? std::move(document) : nullptr;
}

std::optional<OnlineDocument *> OnlineDocument::find(const QString &key)
{
    using Reading = std::packaged_task<std::unique_ptr<OnlineDocument>()>;
    thread_local std::map<QString, std::future<std::unique_ptr<OnlineDocument>>> begun;
    const auto known = documents().find(key);
    if (known != documents().end())
        return known->second.get();
    const auto reading = begun.find(key);
    if (reading == begun.end()) {
        const auto task = std::make_shared<Reading>([key] { return read(key); });
        begun[key] = task->get_future();
        QThreadPool::globalInstance()->start([task] { (*task)(); });
        return std::nullopt;
    }
    if (reading->second.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return std::nullopt;
    std::unique_ptr<OnlineDocument> document = reading->second.get();
    begun.erase(reading);
    return document ? (documents()[key] = std::move(document)).get() : nullptr;
}

CloudAnswer OnlineDocument::answer(
    const QString &key, const std::function<CloudAnswer(OnlineDocument *)> &answer)
{
    const auto ready = [key, answer]() -> std::optional<CloudAnswer> {
        const std::optional<OnlineDocument *> document = find(key);
        return document ? std::optional(answer(*document)) : std::nullopt;
    };
    if (const std::optional<CloudAnswer> now = ready())
        return *now;
    CloudAnswer later;
    later.later = ready;
    return later;
}

// --- Its files

bool OnlineDocument::load(const QString &folder)
{
    const QString path = folder + QLatin1Char('/') + m_key;
    m_record = QJsonDocument::fromJson(WholeFile::read(path + RecordSuffix)).object();
    if (m_record.isEmpty())
        return false;

    m_folder = folder;
    m_state = DocumentState::nearest(INT_MAX, keptStates(), QFileInfo(path).size());
    m_keptState = {m_state.revision, m_state.end};
    const auto remember = [this](const QJsonObject &change) { took(change); };
    return replay(m_state, INT_MAX, remember); // else it is damaged, and nobody is to write on from here
}

QDir OnlineDocument::keptStates() const
{
    return CloudData::path(QStringLiteral("texts/") + m_key);
}

// The changes from that state on, which follows them up to the revision. False: one of them is damaged, or
// can't be read: the next one would replace them all.
bool OnlineDocument::replay(
    DocumentState &state, int revision, const std::function<void(const QJsonObject &)> &each) const
{
    QFile file(m_folder + QLatin1Char('/') + m_key);
    if (!file.open(QIODevice::ReadOnly) || !file.seek(state.end))
        return false;
    while (state.revision < revision) {
        const QByteArray line = file.readLine();
        if (!line.endsWith('\n'))
            return file.error() == QFile::NoError;
        const QJsonObject change = QJsonDocument::fromJson(line).object();
        if (!state.add(change, line.size()))
            return false;
        each(change);
    }
    return true;
}

// The newest changes stay in the memory: pages ask for what has come since they have asked.
void OnlineDocument::took(const QJsonObject &change)
{
    m_changes.append(change);
    if (m_changes.size() >= 2 * KeptStep)
        m_changes.remove(0, KeptStep);
    // Of a long text fewer are kept: all together are no larger than its changes.
    const bool isDue = m_state.revision - m_keptState.revision >= KeptStep
        && m_state.end - m_keptState.end >= m_state.text.size();
    if (!isDue)
        return;
    m_state.keep(keptStates());
    m_keptState = {m_state.revision, m_state.end};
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

QVector<QJsonObject> OnlineDocument::changesFrom(int revision) const
{
    const int first = m_state.revision - m_changes.size();
    if (revision >= first)
        return m_changes.mid(revision - first);
    // Whoever comes back after weeks has still something to send.
    DocumentState state = DocumentState::nearest(revision, keptStates(), m_state.end);
    QVector<QJsonObject> changes;
    replay(state, m_state.revision, [&](const QJsonObject &change) {
        if (state.revision > revision)
            changes.append(change);
    });
    return changes;
}

QJsonArray OnlineDocument::changesSince(int revision) const
{
    QJsonArray changes;
    for (const QJsonObject &change : changesFrom(qMax(0, revision)))
        changes.append(change);
    return changes;
}

QString OnlineDocument::textAt(int revision) const
{
    DocumentState state = DocumentState::nearest(revision, keptStates(), m_state.end);
    replay(state, revision, [](const QJsonObject &) {});
    return state.text;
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
    if (revision < 0 || revision > m_state.revision || number <= m_state.numbers.value(client))
        return true;
    if (edit.size() > MostParts)
        return false;
    const QVector<QJsonObject> others = changesFrom(revision);
    qint64 partsToFit = 0;
    for (const QJsonObject &other : others)
        partsToFit += edit.size() + editOf(other).size();
    if (partsToFit > MostPartsToFit)
        return true; // the client hears of those changes now, and sends what fits them
    for (const QJsonObject &other : others)
        edit = after(edit, editOf(other), !begins);

    const QJsonObject change{{QStringLiteral("time"), QDateTime::currentMSecsSinceEpoch()},
        {QStringLiteral("uid"), author.uid}, {QStringLiteral("author"), author.name},
        {QStringLiteral("client"), client}, {QStringLiteral("number"), number},
        {QStringLiteral("edit"), edit}};
    const QByteArray line = QJsonDocument(change).toJson(QJsonDocument::Compact) + '\n';
    DocumentState next = m_state;
    if (!next.add(change, line.size()) || !moveHome())
        return false;
    // Behind the last whole change: the cloud, or the room on the disk, may have ended in the middle of one.
    QFile file(m_folder + QLatin1Char('/') + m_key);
    if (!file.open(QIODevice::ReadWrite | QIODevice::Unbuffered) || !file.resize(m_state.end)
        || !file.seek(m_state.end) || file.write(line) != line.size())
        return false;
    m_state = next;
    took(change);
    return true;
}
