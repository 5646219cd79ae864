#include "handedin.h"

#include "clouddata.h"
#include "cloudroute.h"
#include "filerecord.h"
#include "sentfiles.h"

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
const QString Names = QStringLiteral("students"); // list by user id
const QString Correctors = QStringLiteral("correctors"); // list by copy: "UID" and "userName"
const QString Earlier = QStringLiteral("earlier"); // list by copy: its versions that were replaced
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

} // namespace

HandedIn::Files HandedIn::all()
{
    const QJsonObject names = CloudData::list(Names);
    Files files;
    for (const QString &uid : QDir(CloudData::path(Path)).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        for (const QFileInfo &copy : QDir(CloudData::path(Path + uid)).entryInfoList(QDir::Files)) {
            QJsonObject record = FileRecord::ofName(copy.fileName());
            record.insert(QStringLiteral("folderName"), names.value(uid));
            files += File{CoursewareFolder::idOf(uid + QLatin1Char('/') + copy.fileName()), copy.fileName(),
                copy.size(), copy.filePath(), record};
        }
    }
    return files;
}

void HandedIn::putOwn(Files &disk, quint64 uid)
{
    QHash<QString, QFileInfo> copies; // by name
    for (const QFileInfo &copy : QDir(copyPath(QString::number(uid), QString())).entryInfoList(QDir::Files))
        copies.insert(copy.fileName(), copy);
    for (File &file : disk) {
        const auto copy = copies.constFind(file.path.section(QLatin1Char('/'), -1));
        if (copy == copies.constEnd())
            continue;
        file.path = copy->filePath();
        file.size = copy->size();
    }
}

HandedIn::Files HandedIn::besides(const Files &disk, quint64 uid)
{
    Files copies = all();
    QSet<QString> given;
    for (const File &file : disk)
        given += file.path.section(QLatin1Char('/'), -1);
    const auto isOthers = [&](const File &copy) {
        return studentOf(copy.path) != QString::number(uid) || given.contains(copy.name);
    };
    copies.erase(std::remove_if(copies.begin(), copies.end(), isOthers), copies.end());
    return copies;
}

QString HandedIn::folderOf(const File &copy)
{
    const QString all = CloudData::path(Path);
    return copy.path.startsWith(all)
        ? Path + copy.path.mid(all.size()).section(QLatin1Char('/'), 0, 0) + QLatin1Char('/')
        : QString();
}

QString HandedIn::correctorOf(const File &copy)
{
    return CloudData::list(Correctors).value(keyOf(copy.path)).toObject().value(UserName).toString();
}

namespace {

// Where the user's copy lies. The file that all got may have been renamed or deleted while he wrote.
QString ownCopy(const File *given, const CloudRequest &request)
{
    const QString name = given
        ? QFileInfo(given->path).fileName()
        : KvoUtils::toPathEscaped(QFileInfo(request.fields.value(QStringLiteral("fileName"))).fileName());
    const bool canBeListed = !name.isEmpty() && !name.startsWith(QLatin1Char('.'));
    return canBeListed ? copyPath(request.fields.value(Uid), name) : QString();
}

// Takes the place of the user's copy, or of the one that he has opened as his teacher. If somebody else has
// written there meanwhile, it lies beside that. The other one is told.
CloudAnswer take(const CoursewareFolder &disk, const CloudRequest &request)
{
    constexpr int NoSuchFile = 100;
    const quint64 id = request.fields.value(QStringLiteral("userFileId")).toULongLong();
    const HandedIn::Files known = HandedIn::all();
    const HandedIn::Files files = disk.files();
    const File *corrected = findIn(known, id);
    const QString wanted = corrected ? corrected->path : ownCopy(findIn(files, id), request);
    if (wanted.isEmpty())
        return CloudAnswer::failure(NoSuchFile);

    const QString uid = request.fields.value(Uid);
    const QString userName = request.fields.value(UserName);
    const QString student = studentOf(wanted);
    QJsonObject names = CloudData::list(Names);
    names.insert(uid, userName);
    const auto taken = [&](const QString &savedBeside) {
        return CloudAnswer::success(QJsonObject{{QStringLiteral("savedBeside"), savedBeside},
            {QStringLiteral("correctedFor"), uid == student ? QString() : names.value(student)}});
    };

    const QByteArray former = WholeFile::read(wanted);
    const bool isOutdated = QFileInfo::exists(wanted) && !request.mayReplace(former);
    QJsonObject earlier = CloudData::list(Earlier);
    QJsonArray versions = earlier.value(keyOf(wanted)).toArray();
    if (isOutdated && versions.contains(QString::fromLatin1(contentVersion(request.body))))
        return taken(QString()); // before the others', but he got no answer
    if (!isOutdated && !former.isEmpty())
        versions.append(QString::fromLatin1(contentVersion(former)));
    earlier.insert(keyOf(wanted), versions);

    const QString beside = copyPath(student, nameOfOwnVersion(QFileInfo(wanted).fileName(), userName));
    const QString copy = isOutdated ? KvoUtils::handleSameFileName(beside, false) : wanted;

    QJsonObject correctors = CloudData::list(Correctors);
    const QString corrector = correctors.value(keyOf(wanted)).toObject().value(Uid).toString();
    correctors.remove(keyOf(copy));
    if (uid != student)
        correctors.insert(keyOf(copy), QJsonObject{{Uid, uid}, {UserName, userName}});
    const bool isKept = CloudData::keep(Names, names) && CloudData::keep(Correctors, correctors)
        && CloudData::keep(Earlier, earlier) && QDir().mkpath(QFileInfo(copy).path())
        && WholeFile::write(copy, request.body);
    if (!isKept)
        return CloudAnswer::notKept();

    const QString fileName = QFileInfo(copy).fileName();
    const QString other = uid == student ? corrector : student;
    if (!other.isEmpty())
        SentFiles::tell({other},
            {{QStringLiteral("fileName"), fileName}, {UserName, userName},
                {QStringLiteral("isHomework"), true}});
    return taken(isOutdated ? fileName : QString());
}

const CloudRoute handingIn({QStringLiteral("desktop/homework")}, take);

} // namespace
