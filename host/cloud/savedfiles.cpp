// What clients save in a CoursewareFolder: new files, copies, conversions and edits.

#include "coursewarefolder.h"

#include "besideothers.h"
#include "cloudroute.h"
#include "filerecord.h"
#include "handedin.h"
#include "jsonfile.h"
#include "onlinedocument.h"
#include "samerequest.h"
#include "sentfiles.h"
#include "users.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/contentversion.h>
#include <KvoBase/wholefile.h>
#include <KvoUtils/kvoutils.h>

#include <QCoreApplication>
#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>
#include <QTemporaryDir>

#include <algorithm>

namespace {

const QString FolderName = QStringLiteral("folderName");
const QString Owner = QStringLiteral("ownerUid");
const QString SavedBy = QStringLiteral("savedBy"); // the user who has made it of another one's
const QString IsOfClass = QStringLiteral("isOfClass"); // it was saved in class, or among its files

// What a class has drawn on one of its boards: which one, at what time of its own, and what it was then.
const QString ClassBoard = QStringLiteral("classBoard");
const QString SavedAt = QStringLiteral("savedAt");
const QString SavedVersion = QStringLiteral("savedVersion");

quint64 userOf(const CloudRequest &request)
{
    return request.fields.value(QStringLiteral("UID")).toULongLong();
}

bool isSavedInClass(const CloudRequest &request)
{
    return request.fields.contains(QStringLiteral("savedInClass"));
}

// Who goes on with a class saves the same board again. What others have saved of it stays: somebody may have
// rubbed out there since. Null: it is the first time.
const CoursewareFolder::File *savedBefore(
    const QString &classBoard, quint64 user, const QVector<CoursewareFolder::File> &files)
{
    const CoursewareFolder::File *last = nullptr;
    const auto timeOf
        = [](const CoursewareFolder::File &file) { return file.record.value(SavedAt).toDouble(); };
    for (const CoursewareFolder::File &file : files) {
        const bool isIt
            = !classBoard.isEmpty() && file.record.value(ClassBoard) == classBoard && file.savedBy() == user;
        if (isIt && (!last || timeOf(*last) < timeOf(file)))
            last = &file;
    }
    return last;
}

// A deck is a folder.
bool copyAll(const QString &from, const QString &to)
{
    if (!QFileInfo(from).isDir())
        return QFile::copy(from, to);
    const QStringList names = QDir(from).entryList(QDir::AllEntries | QDir::NoDotAndDotDot);
    return QDir().mkpath(to) && std::all_of(names.begin(), names.end(), [&](const QString &name) {
        return copyAll(from + QLatin1Char('/') + name, to + QLatin1Char('/') + name);
    });
}

// Whole or not at all.
bool copy(const QString &from, const QString &to)
{
    const QTemporaryDir begun(QFileInfo(to).path() + QStringLiteral("/.copy-XXXXXX"));
    const QString copied = begun.filePath(QFileInfo(to).fileName());
    return begun.isValid() && copyAll(from, copied) && QFile::rename(copied, to);
}

// What the client has to know of a file that is edited online.
CloudAnswer converted(const QString &name, const QString &diskName, const QJsonObject &record)
{
    const qint64 id = qint64(CoursewareFolder::idOf(diskName));
    const QString source = record.value(QStringLiteral("source")).toString();
    return CloudAnswer::success(QJsonObject{
        {QStringLiteral("path"), source.isEmpty() ? record.value(QStringLiteral("path")) : source},
        {QStringLiteral("fileKey"), record.value(QStringLiteral("fileKey"))},
        {QStringLiteral("fileName"), name},
        {QStringLiteral("userFileId"), id},
        {QStringLiteral("fileId"), id},
        {QStringLiteral("authorUid"), record.value(QStringLiteral("authorUid"))},
        {QStringLiteral("auth"),
            KvoUtils::ShareAndSave | KvoUtils::DownloadAndEdit | KvoUtils::Print | KvoUtils::Convert},
    });
}

// Copies into a folder, with the field that names the file.
const QMap<QString, QString> CopyPaths{
    {CloudApi::SaveClassFile, QStringLiteral("fileIds")},
    {CloudApi::SaveSharedFile, QStringLiteral("userFileId")},
    {CloudApi::SaveSharedFileToOrganisation, QStringLiteral("shareId")},
    {CloudApi::SaveFileToOrganisation, QStringLiteral("originId")},
    {CloudApi::CopyOrganisationFile, QStringLiteral("orgFileIds")},
    {CloudApi::SaveAppendixFile, QStringLiteral("originId")},
    {CloudApi::SaveAuthorisedFile, QStringLiteral("fileIdStr")},
    {CloudApi::SaveHomeworkFile, QStringLiteral("fileId")},
};

// --- Which request does what. What makes a file makes one, also when its answer was lost.

using Disk = CoursewareFolder;

const CloudRoute finding({CloudApi::FindFile}, &Disk::findFile);
const CloudRoute sending({CloudApi::ShareToChats}, [](const Disk &disk, const CloudRequest &request) {
    return SameRequest::once(request, [&] { return disk.sendFile(request); });
});
const CloudRoute adding({CloudApi::UploadFile}, [](const Disk &disk, const CloudRequest &request) {
    return SameRequest::once(request, [&] { return disk.addFile(request); });
});
const CloudRoute replacing(
    {CloudApi::EditFile, CloudApi::EditOrganisationFile}, [](const Disk &disk, const CloudRequest &request) {
        return disk.ofFile(request, [&](const Disk::File &file) { return disk.replaceFile(file, request); });
    });
const CloudRoute copying(CopyPaths.keys(), [](const Disk &disk, const CloudRequest &request) {
    const auto copy = [&](const Disk::File &file) {
        return SameRequest::once(request, [&] { return disk.copyFile(file, request); });
    };
    return disk.ofFile(request, copy, {CopyPaths.value(request.path)});
});
// What is edited online: the last step but one is the suffix of the new file.
const CloudRoute converting({CloudApi::ConvertDeck, CloudApi::ConvertWordFile,
                                CloudApi::ConvertOrganisationDeck, CloudApi::ConvertOrganisationWordFile},
    [](const Disk &disk, const CloudRequest &request) {
        return disk.ofFile(request, [&](const Disk::File &file) {
            return SameRequest::once(request, [&] { return disk.convertFile(file, request); });
        });
    });

} // namespace

// Among the user's own files in that folder: nobody replaces those of others.
CloudAnswer CoursewareFolder::findFile(const CloudRequest &request) const
{
    const quint64 user = userOf(request);
    const QString name = nameToStore(request.fields.value(QStringLiteral("fileName")), user);
    const QString folder = chosenFolder(request).name;
    qint64 id = 0;
    for (const File &file : files()) {
        const bool isThere = file.record.value(FolderName).toString() == folder;
        if (file.name == name && isThere && ownerOf(file, user) == user)
            id = qint64(file.id);
    }
    return CloudAnswer::success(
        QJsonObject{{QStringLiteral("userFileId"), id}, {QStringLiteral("fileName"), name}});
}

// A teacher puts files into her own folder with other programs, too, under any name. What others save there
// bears their names, and so neither hides nor replaces any of hers.
QString CoursewareFolder::nameToStore(const QString &wantedName, quint64 owner) const
{
    const QString uid = QString::number(owner);
    const bool isOthers = m_isUsersOwn && owner != m_teacher;
    const QString name = KvoUtils::toPathEscaped(
        isOthers ? nameOfOwnVersion(wantedName, Users::names().value(uid).toString(uid)) : wantedName);
    const bool isHidden = name.startsWith(QLatin1Char('.')); // which would be no courseware
    return isHidden ? QLatin1Char('_') + name : name;
}

// Not taken yet: "Rivers(1).pdf" for a second "Rivers.pdf".
QString CoursewareFolder::freeName(const QString &wantedName) const
{
    const QVector<File> known = files();
    const auto isTaken = [&](const QString &name) {
        return comingFiles().contains(name)
            || std::any_of(known.begin(), known.end(), [&](const File &file) { return file.name == name; });
    };
    const QFileInfo wanted(wantedName);
    QString name = wantedName;
    for (int number = 1; isTaken(name); ++number) {
        name = QStringLiteral("%1(%2)").arg(wanted.completeBaseName()).arg(number);
        if (!wanted.suffix().isEmpty())
            name += QLatin1Char('.') + wanted.suffix();
    }
    return name;
}

ChosenFolder CoursewareFolder::chosenFolder(const CloudRequest &request) const
{
    const QString id = request.fields.value(
        QStringLiteral("folderId"), request.fields.value(QStringLiteral("destFolderId")));
    return folderWith(id.toULongLong(), serviceAnswer(CloudApi::Folders));
}

// What a teacher makes of a student's file is the student's. So is what a class has drawn on it, whoever
// saves that while leaving; on all else it is the teacher's.
quint64 CoursewareFolder::ownerOfNew(const CloudRequest &request, const File *source) const
{
    const quint64 user = userOf(request);
    const quint64 owner = source ? ownerOf(*source, user) : m_teacher;
    const QSet<quint64> teachers = this->teachers();
    const bool isCorrected = teachers.contains(user) && !teachers.contains(owner);
    const bool isOfClass = request.fields.contains(ClassBoard);
    return owner != 0 && (isCorrected || isOfClass) ? owner : user;
}

// Of a new file, before that: alone it does no harm.
bool CoursewareFolder::keepRecord(
    const QString &name, QJsonObject record, const CloudRequest &request, quint64 owner) const
{
    const ChosenFolder folder = chosenFolder(request);
    record.insert(FolderName, folder.name);
    record.insert(QStringLiteral("isOfSchool"), folder.isOfSchool);
    record.insert(Owner, QString::number(owner)); // a number in JSON would be rounded
    record.insert(SavedBy, QString::number(userOf(request)));
    return JsonFile::write(m_saved.records + QLatin1Char('/') + name, record);
}

CloudAnswer CoursewareFolder::addFile(const CloudRequest &request) const
{
    const QStringList classBoard = request.fields.value(ClassBoard).split(QLatin1Char('.'));
    const quint64 sourceId = idIn(request.fields.value(QStringLiteral("madeOf")));
    const QVector<File> known
        = sourceId == 0 && classBoard.size() < 2 ? QVector<File>() : allFiles() + HandedIn::all();
    const File *former = savedBefore(classBoard.first(), userOf(request), known);
    const double savedAt = classBoard.value(1).toDouble();
    if (former && former->record.value(SavedAt).toDouble() > savedAt) // which had to wait for the cloud
        return CloudAnswer::success(QJsonObject{
            {QStringLiteral("userFileId"), qint64(former->id)}, {QStringLiteral("fileName"), former->name}});
    const bool isSame = former
        && former->record.value(SavedVersion)
            == QString::fromLatin1(
                contentVersion(WholeFile::read(former->path))); // else somebody goes on in it
    const auto source = std::find_if(
        known.begin(), known.end(), [sourceId](const File &file) { return file.id == sourceId; });
    const quint64 user = userOf(request);
    const quint64 owner = ownerOfNew(request, source == known.end() ? nullptr : &*source);
    const QString wanted = QFileInfo(request.fields.value(QStringLiteral("fileName"))).fileName();
    const QString name = isSame ? QFileInfo(former->path).fileName() : freeName(nameToStore(wanted, owner));
    QJsonObject record = FileRecord::ofName(name);
    const bool isAmongItsFiles = request.fields.value(QStringLiteral("courseId")).toULongLong() != 0;
    record.insert(IsOfClass, isAmongItsFiles || isSavedInClass(request));
    if (classBoard.size() > 1) {
        record.insert(ClassBoard, classBoard.first());
        record.insert(SavedAt, savedAt);
        record.insert(SavedVersion, QString::fromLatin1(contentVersion(request.body)));
    }
    // What lies in the class's folder is for the class, also when the records have gone.
    const bool isTeachersAlone = m_isUsersOwn && user == m_teacher && owner == user
        && !record.value(IsOfClass).toBool() && chosenFolder(request).name.isEmpty();
    if (!isTeachersAlone && !keepRecord(name, record, request, owner))
        return CloudAnswer::notKept();
    const QString path = isTeachersAlone ? usersFolder() + QLatin1Char('/') + name : savedPath(name);
    auto write = [path, content = request.body]() mutable {
        return WholeFile::write(path, std::exchange(content, {}));
    };
    const QJsonObject data{
        {QStringLiteral("userFileId"), qint64(idOf(name))}, {QStringLiteral("fileName"), name}};
    const bool isNews = owner != user && !teachers().contains(owner) && name.endsWith(QLatin1String(".edb"));
    const auto answer = [=](bool isKept) {
        comingFiles().remove(name);
        if (isKept && isNews)
            SentFiles::tell({QString::number(owner)},
                {{QStringLiteral("fileName"), name},
                    {QStringLiteral("userName"), Users::names().value(QString::number(user))},
                    {QStringLiteral("isHomework"), true}});
        return isKept ? CloudAnswer::success(data) : CloudAnswer::notKept();
    };
    constexpr int Short = 1024 * 1024; // the disk has it in no time
    if (request.body.size() <= Short)
        return answer(write());
    comingFiles().insert(name);
    static QThreadPool disk;
    disk.setMaxThreadCount(1);
    return besideOthers(&disk, std::move(write), answer);
}

// What the service has made of the file stays where it is: the copy's record leads there.
CloudAnswer CoursewareFolder::copyFile(const File &file, const CloudRequest &request) const
{
    const QString output = QStringLiteral("output");
    const quint64 owner = ownerOfNew(request, &file);
    const QString name = freeName(nameToStore(file.name, owner));
    QJsonObject record = file.fullRecord();
    record.remove(QStringLiteral("name")); // the copy has another one
    record.remove(ClassBoard); // the class goes on in the first one
    record.remove(IsOfClass);
    if (record.value(output) == FileRecord::ofName(QFileInfo(file.path).fileName()).value(output))
        record.insert(output, FileRecord::ofName(name).value(output)); // nothing was made of it
    if (!keepRecord(name, record, request, owner) || !copy(file.path, savedPath(name)))
        return CloudAnswer::notKept();
    const qint64 id = qint64(idOf(name));
    return CloudAnswer::success(
        QJsonObject{{QStringLiteral("userFileId"), id}, {QStringLiteral("fileId"), id}});
}

// Of a board that was handed in the others get a copy, which lies on the disk. Students open theirs in place
// of the board that all got.
CloudAnswer CoursewareFolder::sendFile(CloudRequest request) const
{
    QString &id = request.fields[QStringLiteral("fileId")];
    const auto pathIn = [&id](const QVector<File> &disk) {
        const auto file = std::find_if(
            disk.begin(), disk.end(), [&id](const File &file) { return QString::number(file.id) == id; });
        return file == disk.end() ? QString() : file->path;
    };
    QVector<File> disk = files();
    const QString given = pathIn(disk);
    if (request.fields.value(QStringLiteral("operation")) == QLatin1String("shareHomeworkCloudFile"))
        HandedIn::putOwn(disk, userOf(request));
    const QString opened = pathIn(disk);
    const bool isChanged = opened != given && WholeFile::read(opened) != WholeFile::read(given);
    for (File board : HandedIn::all()) {
        if (QString::number(board.id) != id && !(isChanged && board.path == opened))
            continue;
        board.name
            = nameOfOwnVersion(board.name, Users::names().value(QString::number(board.owner())).toString());
        const QJsonValue copy
            = QJsonDocument::fromJson(copyFile(board, request).body)[QStringLiteral("data")];
        id = QString::number(qint64(copy[QStringLiteral("userFileId")].toDouble()));
        break;
    }
    return SentFiles::take(request, files());
}

// Whatever the file holds, a sample comes of it.
CloudAnswer CoursewareFolder::convertFile(const File &file, const CloudRequest &request) const
{
    const QString uid = request.fields.value(QStringLiteral("UID"));
    const QString name = QFileInfo(file.name).completeBaseName();
    if (request.path.endsWith(QLatin1String("edoc/convert"))) {
        const QString free = QFileInfo(freeName(name + QStringLiteral(".edoc"))).completeBaseName();
        return OnlineDocument::answer(QStringLiteral("Field trip.edoc"), [=](const OnlineDocument *sample) {
            constexpr int SampleRevision = 3; // nothing of what users have written in it since
            OnlineDocument *document = OnlineDocument::create(free, uid);
            if (!sample || !document
                || !document->write(uid, 1, 0, {sample->textAt(SampleRevision)}, {uid, QString()}))
                return CloudAnswer::notKept();
            return converted(free, document->key(),
                {{QStringLiteral("path"), document->page()}, {QStringLiteral("fileKey"), document->key()},
                    {QStringLiteral("authorUid"), uid}});
        });
    }

    const quint64 owner = ownerOfNew(request, &file);
    const QString deck = freeName(nameToStore(name + QStringLiteral(".eppt"), owner));
    const QJsonObject record = JsonFile::read(QCoreApplication::applicationDirPath()
        + QStringLiteral("/../samples/slides/disk/Volcanoes.eppt.record"));
    if (!keepRecord(deck, record, request, owner) || !WholeFile::write(savedPath(deck), QByteArray()))
        return CloudAnswer::notKept();
    return converted(QFileInfo(deck).completeBaseName(), deck, record);
}

CloudAnswer CoursewareFolder::replaceFile(const File &file, const CloudRequest &request) const
{
    constexpr int Anothers = 403;
    constexpr int Outdated = 412;
    const QString name = QFileInfo(file.path).fileName();
    const QString recordPath = m_saved.records + QLatin1Char('/') + name;
    if (areRecordsAway() || JsonFile::isUnread(recordPath))
        return CloudAnswer::notKept();
    const quint64 user = userOf(request);
    if (ownerOf(file, user) != user && file.savedBy() != user)
        return CloudAnswer::failure(Anothers);
    if (!request.mayReplace(WholeFile::read(file.path)))
        return CloudAnswer::failure(Outdated);
    // A class goes on in a file of its own. What a user changes at home is the file itself.
    const bool isInClass = isSavedInClass(request);
    const QString path = m_isUsersOwn && !isInClass ? file.path : savedPath(name);
    QJsonObject record = file.record;
    if (isInClass) {
        record = file.fullRecord();
        record.insert(IsOfClass, true);
    }
    const bool isRecordKept = record.isEmpty() || JsonFile::write(recordPath, record);
    if (!isRecordKept || !WholeFile::write(path, request.body))
        return CloudAnswer::notKept();
    return CloudAnswer::success(QJsonObject{{QStringLiteral("userFileId"), qint64(file.id)}});
}
