#include "handedin.h"

#include "clouddata.h"
#include "cloudroute.h"
#include "filerecord.h"
#include "fileversion.h"
#include "sentfiles.h"
#include "users.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/wholefile.h>
#include <KvoUtils/kvoutils.h>

#include <QDir>
#include <QJsonArray>
#include <QSet>

#include <algorithm>

namespace {

using File = CoursewareFolder::File;

const QString Path = QStringLiteral("handed-in/"); // with a folder for each student, here and on the server
const QString Correctors = QStringLiteral("correctors"); // list by copy: "UID" and "userName"
const QString Earlier = QStringLiteral("earlier"); // list by copy: its versions that were replaced
const QString Tasks = QStringLiteral("tasks"); // list by copy: "name" and "version" of what it was made of
const QString Name = QStringLiteral("name");
const QString Version = QStringLiteral("version");
const QString Uid = QStringLiteral("UID");
const QString UserName = QStringLiteral("userName");

QString copyPath(const QString &uid, const QString &fileName)
{
    return CloudData::path(Path + QString::number(uid.toULongLong()) + QLatin1Char('/') + fileName);
}

QString studentOf(const QString &copy)
{
    return QFileInfo(copy).dir().dirName();
}

QString keyOf(const QString &copy)
{
    return studentOf(copy) + QLatin1Char('/') + QFileInfo(copy).fileName();
}

const File *findIn(const HandedIn::Files &files, quint64 id)
{
    const auto file
        = std::find_if(files.begin(), files.end(), [id](const File &file) { return file.id == id; });
    return file == files.end() ? nullptr : &*file;
}

const CloudRoute copies(Path, [](const CloudRequest &request) {
    const QStringList steps = request.path.split(QLatin1Char('/'));
    return steps.size() == 3 ? CloudAnswer::file(copyPath(steps[1], steps[2])) : CloudAnswer::notFound();
});

QStringList students()
{
    return QDir(CloudData::path(Path)).entryList(QDir::Dirs | QDir::NoDotAndDotDot);
}

quint64 idOf(const QString &uid, const QString &fileName)
{
    return CoursewareFolder::idOf(uid + QLatin1Char('/') + fileName);
}

// Empty: it is no copy's.
QString copyWith(quint64 id)
{
    for (const QString &uid : students()) {
        for (const QString &name : QDir(copyPath(uid, QString())).entryList(QDir::Files, QDir::Unsorted)) {
            if (idOf(uid, name) == id)
                return copyPath(uid, name);
        }
    }
    return QString();
}

HandedIn::Files copiesOf(const QStringList &students)
{
    const QJsonObject correctors = CloudData::list(Correctors);
    HandedIn::Files files;
    for (const QString &uid : students) {
        for (const QFileInfo &copy : QDir(copyPath(uid, QString())).entryInfoList(QDir::Files)) {
            const QString name = copy.fileName(), path = copy.filePath();
            QJsonObject record = FileRecord::ofName(name);
            record.insert(QStringLiteral("ownerUid"), uid);
            files += File{idOf(uid, name), name, copy.size(), path, record, false,
                correctors.value(keyOf(path))[UserName].toString()};
        }
    }
    return files;
}

// The board that all students got, and of which a student has made a copy.
struct Task
{
    QString name;
    QByteArray version;
};

Task taskOf(const QString &copy)
{
    const QJsonValue task = CloudData::list(Tasks).value(keyOf(copy));
    return {task[Name].toString(), task[Version].toString().toLatin1()};
}

// Else its teacher has put another one in its place since.
bool isSame(const Task &task, const File &given)
{
    QFile board(given.path);
    return board.open(QIODevice::ReadOnly) && versionOf(board) == task.version;
}

QString lastWriterOf(const File &copy)
{
    return copy.corrector.isEmpty() ? Users::names().value(studentOf(copy.path)).toString() : copy.corrector;
}

} // namespace

HandedIn::Files HandedIn::all()
{
    return copiesOf(students());
}

HandedIn::Files HandedIn::putOwn(Files &disk, quint64 uid)
{
    QHash<QString, File *> given; // by name
    for (File &file : disk)
        given.insert(file.path.section(QLatin1Char('/'), -1), &file);
    Files others;
    for (const File &copy : copiesOf({QString::number(uid)})) {
        const Task task = taskOf(copy.path);
        File *file = given.value(task.name);
        if (!file || !isSame(task, *file)) {
            if (file && file->owner() == uid && copy.corrector.isEmpty()) {
                file->isChanged = true;
                continue;
            }
            others += copy;
            if (file) // they stand in one list
                others.last().name = nameOfOwnVersion(copy.name, lastWriterOf(copy));
            continue;
        }
        file->path = copy.path;
        file->size = copy.size;
        file->corrector = copy.corrector;
        if (!file->record.isEmpty())
            file->record.insert(QStringLiteral("output"), copy.record.value(QLatin1String("output")));
        given.remove(task.name);
    }
    return others;
}

QString HandedIn::folderOf(const File &copy)
{
    const QString all = CloudData::path(Path);
    return copy.path.startsWith(all)
        ? Path + copy.path.mid(all.size()).section(QLatin1Char('/'), 0, 0) + QLatin1Char('/')
        : QString();
}

namespace {

bool isBasedOn(const QByteArrayList &base, const File &copy, const Task &task)
{
    const QJsonArray earlier = CloudData::list(Earlier).value(keyOf(copy.path)).toArray();
    return std::any_of(base.begin(), base.end(), [&](const QByteArray &version) {
        return version == task.version || earlier.contains(QString::fromLatin1(version))
            || version == contentVersion(WholeFile::read(copy.path));
    });
}

// The board on which a student has worked. It may have been renamed, deleted or replaced meanwhile.
Task taskOf(const CloudRequest &request, const File *given)
{
    const QString name = request.fields.value(QStringLiteral("fileName"));
    const QByteArray now = given ? contentVersion(WholeFile::read(given->path)) : QByteArray();
    return {given ? QFileInfo(given->path).fileName() : KvoUtils::toPathEscaped(QFileInfo(name).fileName()),
        request.baseVersions().value(0, now)};
}

// Where the student's copy lies; a new place if there is none of this task.
QString ownCopy(const QString &name, const File *given, const CloudRequest &request)
{
    if (name.isEmpty() || name.startsWith(QLatin1Char('.')))
        return QString(); // it would never be listed

    const QString uid = request.fields.value(Uid);
    const QByteArrayList base = request.baseVersions();
    const bool isOwn = given && given->owner() == uid.toULongLong();
    for (const File &copy : copiesOf({uid})) {
        const Task task = taskOf(copy.path);
        // A board of one's own is one with its copy, until a teacher has written on that.
        const bool isOne = !given || (isOwn && copy.corrector.isEmpty()) || isSame(task, *given);
        if (task.name == name && (isBasedOn(base, copy, task) || (base.isEmpty() && isOne)))
            return copy.path;
    }
    return KvoUtils::handleSameFileName(copyPath(uid, name), false);
}

QString versionName(const QByteArray &content)
{
    return QString::fromLatin1(contentVersion(content));
}

bool note(const QString &list, const QString &copy, const QJsonValue &value) // null: nothing any more
{
    QJsonObject all = CloudData::list(list);
    if (value.isNull())
        all.remove(keyOf(copy));
    else
        all.insert(keyOf(copy), value);
    return CloudData::keep(list, all);
}

// A board that the student has made changes with its copy, unless it was changed elsewhere meanwhile. Null:
// it is none, or stays. versions: of the copy, up to now.
const File *ownBoard(const File *given, const CloudRequest &request, const QJsonArray &versions)
{
    if (!given || given->owner() != request.fields.value(Uid).toULongLong())
        return nullptr;
    const QByteArray content = WholeFile::read(given->path);
    return request.mayReplace(content) || versions.contains(versionName(content)) ? given : nullptr;
}

// Puts a board in the place of the student's copy, also when a teacher has written on that. If somebody else
// has written there meanwhile, it lies beside that. Student and teacher hear of each other's work.
CloudAnswer take(const CoursewareFolder &disk, const CloudRequest &request)
{
    constexpr int NoSuchFile = 100;
    const quint64 id = request.fields.value(QStringLiteral("userFileId")).toULongLong();
    const HandedIn::Files files = disk.files();
    const File *given = findIn(files, id);
    Task task = taskOf(request, given);
    const QString known = copyWith(id);
    const QString wanted = known.isEmpty() ? ownCopy(task.name, given, request) : known;
    if (wanted.isEmpty())
        return CloudAnswer::failure(NoSuchFile);

    const QString uid = request.fields.value(Uid);
    const QString userName = request.fields.value(UserName);
    const QString student = studentOf(wanted);
    const auto taken = [&](const QString &savedBeside) {
        return CloudAnswer::success(QJsonObject{{QStringLiteral("savedBeside"), savedBeside},
            {QStringLiteral("correctedFor"), uid == student ? QString() : Users::names().value(student)}});
    };

    const bool isNew = !QFileInfo::exists(wanted);
    const QByteArray former = WholeFile::read(wanted);
    const bool isOutdated = !isNew && !request.mayReplace(former);
    QJsonArray versions = CloudData::list(Earlier).value(keyOf(wanted)).toArray();
    if (isOutdated && versions.contains(versionName(request.body)))
        return taken(QString()); // it was kept before the others wrote, but the answer was lost

    QString copy = wanted;
    const File *own = nullptr;
    if (isOutdated) {
        const QString beside = nameOfOwnVersion(QFileInfo(wanted).fileName(), userName);
        copy = KvoUtils::handleSameFileName(copyPath(student, beside), false);
        task = {}; // it stands for no board of the disk, also when one has its name
        versions = {};
    } else {
        if (!former.isEmpty())
            versions.append(versionName(former));
        own = ownBoard(given, request, versions);
    }
    if (own) {
        versions.append(versionName(WholeFile::read(own->path)));
        task.version = contentVersion(request.body);
    }

    const QString other
        = uid == student ? CloudData::list(Correctors).value(keyOf(wanted))[Uid].toString() : student;
    const QJsonValue corrector
        = uid == student ? QJsonValue() : QJsonObject{{Uid, uid}, {UserName, userName}};
    const QJsonObject madeOf{{Name, task.name}, {Version, QString::fromLatin1(task.version)}};
    const bool isOther = isNew || isOutdated || own; // else the copy stands for the same as before
    const bool isKept = Users::meet(request) && note(Correctors, copy, corrector)
        && note(Earlier, copy, versions) && (!isOther || note(Tasks, copy, madeOf))
        && QDir().mkpath(QFileInfo(copy).path()) && WholeFile::write(copy, request.body)
        && (!own || WholeFile::write(own->path, request.body));
    if (!isKept)
        return CloudAnswer::notKept();

    const QString fileName = QFileInfo(copy).fileName();
    if (!other.isEmpty())
        SentFiles::tell({other},
            {{QStringLiteral("fileName"), fileName}, {UserName, userName},
                {QStringLiteral("isHomework"), true}});
    return taken(isOutdated ? fileName : QString());
}

const CloudRoute handingIn({QStringLiteral("desktop/homework")}, take);

// A board that its student has made and written on before: as it lies on the disk.
const CloudRoute handingInFinished({QStringLiteral("desktop/finishedHomework")},
    [](const CoursewareFolder &disk, const CloudRequest &request) {
        return disk.ofFile(request, [&](const File &board) {
            if (board.owner() != request.fields.value(Uid).toULongLong())
                return CloudAnswer::notFound();
            CloudRequest whole = request;
            QString error;
            whole.body = WholeFile::read(board.path, &error);
            return error.isEmpty() ? take(disk, whole) : CloudAnswer::notKept();
        });
    });

} // namespace
