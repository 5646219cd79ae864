/*
 * Converts the page's entries for homework pictures into the records the window works with, and
 * back again. Each record carries its original entry and two versions, "given" and "begun";
 * comparing them with the current version shows whether there is something new for the page. Later
 * steps merge in what is already known here or in the class and then the service's file paths, so
 * a record has to come from fromEntry() first. The functions share no state and work only on the
 * JSON passed to them.
 */
#include "homeworkrecord.h"

#include <cmath>

namespace {

const QString EntryKey = QStringLiteral("entry"); // as the page has given it
const QString GivenKey = QStringLiteral("given");
const QString BegunKey = QStringLiteral("begun"); // the version that this member had first
const QString LockedKey = QStringLiteral("isLocked");
const QString MarksKey = QStringLiteral("markInfo");
const QString MoleKey = QStringLiteral("whiteBoardMole");
const QString MolePrefix = QStringLiteral("WhiteBoard-HomeworkImage-");

bool isCloudEntry(const QJsonObject &entry)
{
    return entry.contains(QLatin1String("fileId"));
}

// A missing key arrives as an empty string, so the target has all the listed keys afterwards, and
// ids that were numbers become text.
void copy(const QJsonObject &from, QJsonObject &to, std::initializer_list<const char *> keys)
{
    for (const char *key : keys)
        to.insert(QLatin1String(key), HomeworkRecord::text(from, key));
}

// Needs the file id or "src" to be in the record already, because both versions are taken from it.
QJsonObject begun(QJsonObject record, const QJsonObject &entry)
{
    record.insert(EntryKey, entry);
    for (const QString &key : {GivenKey, BegunKey})
        record.insert(key, HomeworkRecord::version(record));
    return record;
}

} // namespace

// Gives ids the same form whether they come as numbers or as text: 1e19 becomes
// "10000000000000000000", while 1.5 stays "1.5". A missing key gives an empty string.
QString HomeworkRecord::text(const QJsonObject &object, const char *key)
{
    const QVariant value = object.value(QLatin1String(key)).toVariant();
    const double number = value.toDouble();
    // Ids beyond 2^63 are no integers to Qt, and would get an exponent.
    return value.type() == QVariant::Double && number == std::floor(number) ? QString::number(number, 'f', 0)
                                                                            : value.toString();
}

QJsonObject HomeworkRecord::fromEntry(const QJsonObject &entry)
{
    QJsonObject record;
    if (!isCloudEntry(entry)) {
        record.insert(QStringLiteral("edb"), QString());
        record.insert(MoleKey, MolePrefix + text(entry, "src_source"));
        // Both parts go into one arg() call, so a "%1" inside a name isn't taken for a
        // placeholder. Path "12" and file "a.png" give "homework/12/a.png".
        record.insert(QStringLiteral("src"),
            QStringLiteral("homework/%1/%2").arg(text(entry, "path"), text(entry, "src")));
        return begun(record, entry);
    }

    copy(entry, record, {"fileId", "fileName", "fileId_source", "edb"});
    record.insert(QStringLiteral("cloudFile"), entry.value(QLatin1String("cloudFile")).toBool());
    record.insert(MarksKey, entry.value(MarksKey).toObject());
    record.insert(MoleKey, MolePrefix + text(entry, "fileId_source"));
    if (entry.contains(QLatin1String("baseInfo"))) {
        const QJsonObject baseInfo = entry.value(QLatin1String("baseInfo")).toObject();
        copy(baseInfo, record, {"width", "height"});
        record.insert(QStringLiteral("thumb"), text(baseInfo, "localThumb"));
    }
    return begun(record, entry);
}

QJsonObject HomeworkRecord::toEntry(const QJsonObject &record)
{
    // While the version is the one begun with, the page gets its own entry back untouched,
    // including fields that records don't have. With "5" begun and "9" current, a new entry is
    // built from the record instead.
    if (record.contains(EntryKey) && version(record) == text(record, "begun"))
        return record.value(EntryKey).toObject();

    QJsonObject entry;
    copy(record, entry, {"fileId", "fileName", "fileId_source", "edb"});
    entry.insert(QStringLiteral("cloudFile"), record.value(QLatin1String("cloudFile")).toBool());
    entry.insert(MarksKey, record.value(MarksKey).toObject());
    QJsonObject baseInfo{{QStringLiteral("localThumb"), text(record, "thumb")}};
    copy(record, baseInfo, {"width", "height"});
    entry.insert(QStringLiteral("baseInfo"), baseInfo);
    return entry;
}

// The page's entry, the marks and the compared versions stay out of the list for the class. For a
// locked record the board's keys remain but are empty.
QJsonObject HomeworkRecord::shared(const QJsonObject &record)
{
    QJsonObject shared;
    copy(record, shared,
        {"fileId", "src", "edb", "edb_src", "fileId_source", "source_src", "width", "height",
            "whiteBoardMole"});
    if (record.value(LockedKey).toBool()) {
        for (const char *key : {"edb", "edb_src"})
            shared.insert(QLatin1String(key), QString());
    }
    return shared;
}

// The file id goes first, so a cloud picture keeps its version when takeFiles() fills in "src".
// Local pictures have only their path.
QString HomeworkRecord::version(const QJsonObject &record)
{
    const QString fileId = text(record, "fileId");
    return fileId.isEmpty() ? text(record, "src") : fileId;
}

QString HomeworkRecord::givenVersion(const QJsonObject &record)
{
    return record.value(GivenKey).toString();
}

// Finds a record that started from this version and has moved on since. Without one, the record
// comes back unchanged, by which the caller sees that nothing was found.
QJsonObject HomeworkRecord::newest(const QJsonObject &record, const QJsonArray &list)
{
    for (const QJsonValue &value : list) {
        const QJsonObject known = value.toObject();
        if (givenVersion(known) == version(record) && version(known) != version(record))
            return known;
    }
    return record;
}

QJsonObject HomeworkRecord::asInClass(QJsonObject record, const QJsonArray &shared, bool isOwn)
{
    for (const QJsonValue &value : shared) {
        const QJsonObject known = value.toObject();
        // Both need a cloud id: the known one to have something to take over, the own one because
        // without a source the mole is just the prefix and would fit strangers.
        if (known.value(MoleKey) != record.value(MoleKey) || text(known, "fileId").isEmpty()
            || text(record, "fileId_source").isEmpty())
            continue;
        copy(known, record, {"fileId", "edb"});
        // The small picture still shows the former version.
        record.remove(QStringLiteral("thumb"));
        // Makes the class's version the starting point. If the page gave "5" and the class has
        // "9", toEntry() then returns the page's own entry until another version is saved. For the
        // one who opened the window "begun" stays "5", so "9" goes back to the page.
        if (!isOwn)
            record.insert(BegunKey, version(record));
    }
    return record;
}

QVector<QString> HomeworkRecord::fileIds(const QJsonObject &record)
{
    QVector<QString> ids;
    for (const char *key : {"edb", "fileId", "fileId_source"}) {
        const QString id = text(record, key);
        if (!id.isEmpty())
            ids.append(id);
    }
    return ids;
}

void HomeworkRecord::takeFiles(QJsonObject &record, const QJsonArray &fileRecords)
{
    for (const QJsonValue &value : fileRecords) {
        const QJsonObject file = value.toObject();
        const QString id = text(file, "file_id");
        // An empty id would equal the empty id fields of a record and give it a foreign path.
        if (id.isEmpty())
            continue;
        // One file can serve several keys: if "fileId" and "fileId_source" are the same, both
        // paths are filled from it.
        const auto take = [&](const char *idKey, const char *pathKey) {
            if (text(record, idKey) != id)
                return;
            record.insert(QLatin1String(pathKey), text(file, "file_save_path"));
            if (!isBlocked(record)) // one blocked file is enough
                record.insert(QStringLiteral("sensitive"), file.value(QLatin1String("moderation_state")));
        };
        take("fileId", "src");
        take("fileId_source", "source_src");
        take("edb", "edb_src");
    }
}

bool HomeworkRecord::isBlocked(const QJsonObject &record)
{
    // Compared as text, so the number 1 and the string "1" both count as blocked.
    return text(record, "sensitive") == QLatin1String("1");
}

// Without marks or files this gives an empty array, since indexing a value that is no object
// yields an undefined one.
QJsonArray HomeworkRecord::attachedFiles(const QJsonObject &record)
{
    return record.value(MarksKey)[QLatin1String("files")].toArray();
}

// Sets the four counters to "0", as strings, and keeps the attached files; anything else in the
// marks is dropped.
void HomeworkRecord::clearMarks(QJsonObject &record)
{
    QJsonObject iconNums;
    for (const char *icon : {"right", "wrong", "like", "hate"})
        iconNums.insert(QLatin1String(icon), QStringLiteral("0"));
    record.insert(MarksKey,
        QJsonObject{
            {QStringLiteral("iconNums"), iconNums}, {QStringLiteral("files"), attachedFiles(record)}});
}

bool HomeworkRecord::hasBoard(const QJsonObject &record)
{
    return !text(record, "edb").isEmpty();
}

// Sets only the flag. The board's ids stay in the record, so shared() gives them out again after
// unlocking.
void HomeworkRecord::setLocked(QJsonObject &record, bool locked)
{
    record.insert(LockedKey, locked);
}
