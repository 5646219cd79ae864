#include "handedin.h"

#include "clouddata.h"
#include "cloudroute.h"
#include "filerecord.h"

#include <KvoBase/wholefile.h>

#include <QDir>

#include <algorithm>

namespace {

using File = CoursewareFolder::File;

const QString Path = QStringLiteral("handed-in/"); // with a folder for each student, here and on the server
const QString Names = QStringLiteral("students"); // list by user id

QString copyPath(const QString &uid, const QString &fileName)
{
    return CloudData::path(Path + QString::number(uid.toULongLong()) + QLatin1Char('/') + fileName);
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
    const QFileInfoList copies = QDir(copyPath(QString::number(uid), QString())).entryInfoList(QDir::Files);
    for (const QFileInfo &copy : copies) {
        for (File &file : disk) {
            if (QFileInfo(file.path).fileName() != copy.fileName())
                continue;
            file.path = copy.filePath();
            file.size = copy.size();
        }
    }
}

QString HandedIn::folderOf(const File &copy)
{
    const QString all = CloudData::path(Path);
    return copy.path.startsWith(all)
        ? Path + copy.path.mid(all.size()).section(QLatin1Char('/'), 0, 0) + QLatin1Char('/')
        : QString();
}

CloudAnswer HandedIn::take(const CloudRequest &request, const Files &disk)
{
    constexpr int NoSuchFile = 100;
    const quint64 id = request.fields.value(QStringLiteral("userFileId")).toULongLong();
    const Files known = all();
    const File *corrected = findIn(known, id);
    const File *given = findIn(disk, id);
    if (!corrected && !given)
        return CloudAnswer::failure(NoSuchFile);

    const QString uid = request.fields.value(QStringLiteral("UID"));
    QJsonObject names = CloudData::list(Names);
    names.insert(uid, request.fields.value(QStringLiteral("userName")));
    const QString copy = corrected ? corrected->path : copyPath(uid, QFileInfo(given->path).fileName());
    const bool isKept = CloudData::keep(Names, names) && QDir().mkpath(QFileInfo(copy).path())
        && WholeFile::write(copy, request.body);
    return isKept ? CloudAnswer::success(QJsonObject()) : CloudAnswer::notKept();
}
