/*
 * Shows several folders as one cloud disk: the place for saved files, a lesson's folder, online
 * documents and samples, where the earlier folder wins when a name is in more than one. answer()
 * takes each request, keeps users' files apart from the service's pages, and hands the rest to
 * serve(), which picks a route or a file of the service. Routes for details and addresses come
 * back through ofFile(), which finds the file by an id made from its name. Lists are built from
 * allFiles() and the records beside the files, for the one who looks.
 */
#include "coursewarefolder.h"

#include "besideothers.h"
#include "clouddata.h"
#include "cloudroute.h"
#include "filerecord.h"
#include "handedin.h"
#include "jsonfile.h"
#include "keptversions.h"
#include "onlinedocument.h"
#include "places.h"
#include "sentfiles.h"
#include "users.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/contentversion.h>
#include <KvoBase/wholefile.h>

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QSet>
#include <QTemporaryDir>
#include <QUrl>

#include <algorithm>

namespace {

// Without a leading slash, as in the path of a request; clients are given it with one.
const QString FilesPath = QStringLiteral("courseware/");

// Requests for the detail of a file and for its address. Some are the windows' own, with fields of their own.
const QStringList DetailPaths{
    CloudApi::FileDetail,
    CloudApi::FileDetailWithoutLogin,
    CloudApi::SharedFileDetail,
    CloudApi::SharedFileDetailWithoutLogin,
    CloudApi::ConvertedFileDetail,
    CloudApi::MavoDeskFileDetail,
    CloudApi::AppendixFileDetail,
    CloudApi::OrganisationFileDetail,
};
const QStringList DownloadPaths{
    CloudApi::FileDownload,
    CloudApi::SharedFileDownload,
    CloudApi::MavoDeskDownload,
    CloudApi::AppendixDownload,
    CloudApi::HomeworkDownload,
    CloudApi::OrganisationDownload,
};

const QString RecordSuffix = QStringLiteral(".record");
const QString Homework = QStringLiteral("Homework"); // folder of the tasks
const QString Recent = QStringLiteral("recent"); // list of what each user has opened

// The first two go out as errno in an answer with status 200, Forbidden as the HTTP status itself.
constexpr int NoSuchFile = 100;
constexpr int NoOriginal = 410;
constexpr int Forbidden = 403;

// The list of a user runs from the oldest to the latest. A file opened again moves to the end
// instead of being there twice, and the 51st pushes out the first.
CloudAnswer keepRecent(const CloudRequest &request)
{
    constexpr int Longest = 50;
    const QString uid = request.fields.value(QStringLiteral("UID"));
    QJsonObject all = CloudData::list(Recent);
    QJsonArray recent = all.value(uid).toArray();
    // Kept as a number, since listing() looks for numbers: the same id as text wouldn't be found.
    const QJsonValue opened = request.fields.value(QStringLiteral("userFileId")).toLongLong();
    const auto before = std::find(recent.begin(), recent.end(), opened);
    if (before != recent.end())
        recent.erase(before);
    recent.append(opened);
    if (recent.size() > Longest)
        recent.removeFirst();
    all.insert(uid, recent);
    return CloudData::keep(Recent, all) ? CloudAnswer::success(QJsonObject()) : CloudAnswer::notKept();
}

const CloudRoute recentlyOpened(CloudApi::AddRecentOpen, keepRecent);

// Browsers look for any name below "localhost" on this computer.
QByteArray pageName(const QString &path)
{
    // As 40 hexadecimal digits any file name fits into a host name, whose parts may have no more
    // than 63 characters and no spaces or slashes.
    const QByteArray sum = QCryptographicHash::hash(path.toUtf8(), QCryptographicHash::Sha1);
    return sum.toHex() + ".localhost";
}

qint64 kilobytes(qint64 bytes)
{
    // Rounds up, so that only an empty file has size 0: 1 and 1024 bytes give 1, 1025 give 2.
    return (bytes + 1023) / 1024;
}

// Members who come later to a class get what the others have open, whatever has become of the file. Long
// films aren't kept: they would open only once they are copied.
bool staysForClass(const CoursewareFolder::File &file)
{
    constexpr qint64 LongestFilm = 32 * 1024 * 1024;
    const QString type = file.record.value(QStringLiteral("kvoFileType")).toString();
    const bool isPlayed = type == QLatin1String("kvo-audio") || type == QLatin1String("kvo-video");
    return type == QLatin1String("kvo-pdf") || (isPlayed && file.size <= LongestFilm);
}

// Takes the file by value, as its record may be exchanged here for that of one version. An empty
// version means the file as it is now.
CloudAnswer detailOf(CoursewareFolder::File file, const CloudRequest &request, const QByteArray &version)
{
    if (!version.isEmpty())
        file.record = FileRecord::ofVersion(file.record, QFileInfo(file.path).fileName(), version);
    return CloudAnswer::success(QJsonObject{
        {QStringLiteral("path"), QString(QLatin1Char('/') + FilesPath)},
        {QStringLiteral("file"), file.recordText("http://" + request.headers.value("host"))},
        {QStringLiteral("ownerUid"), request.fields.value(QStringLiteral("ownerUid"))},
    });
}

CloudAnswer detailOf(CoursewareFolder::File file, const CloudRequest &request)
{
    // Comes first, because staysForClass() reads the type from the record, and a file without a
    // stored one would have none.
    file.record = file.fullRecord();
    // Copies the file and the request, so that it can still be called when this function has
    // returned.
    const auto answer = [=](const QByteArray &version) { return detailOf(file, request, version); };
    const bool isForClass = request.fields.value(QStringLiteral("classroom")) == QLatin1String("1");
    return isForClass && staysForClass(file) ? KeptVersions::keep(file.path, answer) : answer({});
}

// The requests differ in the name under which they expect the address.
CloudAnswer downloadOf(const CoursewareFolder::File &file, const QString &requestPath)
{
    // Encoded because it becomes part of an address: "a b.pdf" leads to "courseware/a%20b.pdf".
    const QString path
        = FilesPath + QString::fromLatin1(QUrl::toPercentEncoding(QFileInfo(file.path).fileName()));
    const QJsonObject data{
        {QStringLiteral("path"), path}, {QStringLiteral("filePath"), path}, {QStringLiteral("src"), path}};
    return requestPath == CloudApi::OrganisationDownload ? CloudAnswer::success(QJsonArray{data})
                                                         : CloudAnswer::success(data);
}

// Being built is what enters these routes; nothing else mentions them.
const CloudRoute details(DetailPaths, [](const CoursewareFolder &disk, const CloudRequest &request) {
    return disk.ofFile(request, [&](const CoursewareFolder::File &file) { return detailOf(file, request); });
});
const CloudRoute downloads(DownloadPaths, [](const CoursewareFolder &disk, const CloudRequest &request) {
    return disk.ofFile(request, [&](const CoursewareFolder::File &file) {
        return QFileInfo(file.path).isDir() ? CloudAnswer::failure(NoOriginal) // of what is converted
                                            : downloadOf(file, request.path);
    });
});
// A pointer to a method fits here, too: the folder that the route is given becomes the object it
// is called on.
const CloudRoute list({QStringLiteral("desktop/files")}, &CoursewareFolder::listAll);

// What lies there, or the front page of a folder; nothing outside the root, whatever the request says. But a
// link in it may lead elsewhere.
QString findIn(const QString &root, const QString &relativePath)
{
    // The slash at the end keeps out neighbours with a longer name. With the root "/srv/files",
    // "../files2/x" becomes "/srv/files2/x", which doesn't start with "/srv/files/". cleanPath()
    // has to resolve the dots before that comparison.
    const QString top = QDir::cleanPath(root) + QLatin1Char('/');
    const QString path = QDir::cleanPath(top + relativePath);
    // The slash added to the path lets the root itself pass, which an empty relative path leads
    // to.
    if (!(path + QLatin1Char('/')).startsWith(top) || !QFileInfo::exists(path))
        return QString();
    if (!QFileInfo(path).isDir())
        return path;
    // A folder without a front page counts as not found, so callers go on to their next folder.
    const QString frontPage = path + QStringLiteral("/index.html");
    return QFileInfo::exists(frontPage) ? frontPage : QString();
}

// A folder for each kind of courseware, with one folder of that name in it.
QStringList samplesNamed(const QString &name)
{
    const QDir samples(QCoreApplication::applicationDirPath() + QStringLiteral("/../samples"));
    QStringList folders;
    // Sorted, because the order decides which of two samples with the same name is found.
    for (const QString &kind : samples.entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name)) {
        const QString folder = samples.filePath(kind + QLatin1Char('/') + name);
        if (QFileInfo::exists(folder))
            folders += folder;
    }
    return folders;
}

} // namespace

quint64 CoursewareFolder::File::owner() const
{
    // Records name the owner in one of two fields, as a number or as text, and toVariant() takes
    // both. When neither is there this gives 0, which ownerOf() takes for unknown.
    const QJsonValue owner = record.value(QStringLiteral("ownerUid"));
    return (owner.isUndefined() ? record.value(QStringLiteral("authorUid")) : owner)
        .toVariant()
        .toULongLong();
}

quint64 CoursewareFolder::File::savedBy() const
{
    return record.value(QStringLiteral("savedBy")).toVariant().toULongLong();
}

QJsonObject CoursewareFolder::File::fullRecord() const
{
    // A file without a stored record gets one made from the file itself.
    return record.isEmpty() ? FileRecord::ofFile(path) : record;
}

QString CoursewareFolder::File::recordText(const QByteArray &server) const
{
    // What is true of the file now replaces what its record says of id, name and size.
    QJsonObject full = fullRecord();
    full.insert(QStringLiteral("sourceId"), qint64(id));
    full.insert(QStringLiteral("fileName"), name);
    full.insert(QStringLiteral("fileSize"), kilobytes(size));
    return QString::fromUtf8(
        QJsonDocument(full).toJson(QJsonDocument::Compact).replace("http://cloud/", server + '/'));
}

// The disk is the user's own when the saved files lie directly in the given folder, as
// "/home/u/disk/saved" does in "/home/u/disk". This decides which folder may be created and what
// counts as the user's.
CoursewareFolder::CoursewareFolder(const QString &folder, const Place &saved)
    : m_saved(saved)
    , m_isUsersOwn(QFileInfo(saved.files).path() == folder)
{
    // Without a place to save in, files go into a temporary folder. Copies of this object share
    // it, and it is deleted with the last of them.
    if (saved.files.isEmpty()) {
        m_passing = std::make_shared<QTemporaryDir>();
        m_saved
            = {m_passing->filePath(QStringLiteral("files")), m_passing->filePath(QStringLiteral("records"))};
    }
    // Only a folder that isn't the user's own is created here. The path must have its final form
    // before m_folders takes it, as allFiles() recognises the saved folder by comparing the two.
    if (!m_isUsersOwn && QDir().mkpath(m_saved.files))
        m_saved.files = QDir(m_saved.files).canonicalPath();
    // Remembers whether there was a folder for records at the start, so that areRecordsAway() can
    // tell one that has gone from one that never was.
    m_hasRecords = QDir().mkpath(m_saved.records);
    // The saved files come first: a file that was saved hides the one of the same name in the
    // lesson.
    m_folders = QStringList{m_saved.files, folder};
}

// A user's own folder that is missing may come back with its files, as a disk does. A new one would hide
// them.
QString CoursewareFolder::savedPath(const QString &name) const
{
    // Makes the last folder only. When the one above it is missing, too, nothing is created, and
    // writing to the path fails.
    QDir().mkdir(m_saved.files);
    return m_saved.files + QLatin1Char('/') + name;
}

QString CoursewareFolder::usersFolder() const
{
    return m_isUsersOwn ? QFileInfo(m_saved.files).path() : m_saved.files;
}

bool CoursewareFolder::areRecordsAway() const
{
    return m_hasRecords && !QDir(m_saved.records).isReadable();
}

CoursewareFolder CoursewareFolder::sample(const Place &saved)
{
    CoursewareFolder lesson
        = sampleWithFiles(QCoreApplication::applicationDirPath() + QStringLiteral("/../courseware"), saved);
    // Added last, so that samples give way to all other files of their name.
    lesson.m_folders += samplesNamed(QStringLiteral("disk"));
    return lesson;
}

CoursewareFolder CoursewareFolder::sampleWithFiles(const QString &folder, const Place &saved)
{
    CoursewareFolder files(folder, saved);
    files.m_folders += OnlineDocument::folder();
    files.m_serviceFolders = samplesNamed(QStringLiteral("service"));
    return files;
}

quint64 CoursewareFolder::idOf(const QString &fileName)
{
    const QByteArray hash = QCryptographicHash::hash(fileName.toUtf8(), QCryptographicHash::Sha1);
    // Six bytes are 48 bits, well within the 53 that a JSON number holds exactly. As only the name
    // counts, a file keeps its id when it is replaced or found in another folder.
    return hash.left(6).toHex().toULongLong(nullptr, 16); // exact also as a number in JSON
}

quint64 CoursewareFolder::idIn(const QString &idOrPath)
{
    const QString folder = QLatin1Char('/') + FilesPath;
    // "/courseware/a.pdf" gives the id of "a.pdf", "123" gives 123, and other text gives 0.
    return idOrPath.startsWith(folder) ? idOf(idOrPath.mid(folder.size())) : idOrPath.toULongLong();
}

QSet<QString> &CoursewareFolder::comingFiles()
{
    // Each thread has a set of its own. It needs no lock, but what one thread enters no other
    // sees.
    thread_local QSet<QString> names;
    return names;
}

QVector<CoursewareFolder::File> CoursewareFolder::files() const
{
    // Leaves out names with a dot in front. ofFile() searches allFiles() instead, so whoever has
    // the id of such a file still gets it.
    QVector<File> listed = allFiles();
    const auto isHidden
        = [](const File &file) { return QFileInfo(file.path).fileName().startsWith(QLatin1Char('.')); };
    listed.erase(std::remove_if(listed.begin(), listed.end(), isHidden), listed.end());
    return listed;
}

// Goes through the folders in their order and takes each name once, from the first folder that has
// it. Records are listed before the files, so that one look into a set tells whether a file has
// one, without asking the disk for each.
QVector<CoursewareFolder::File> CoursewareFolder::allFiles() const
{
    constexpr QDir::Filters All = QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot;
    QVector<File> files;
    QHash<QString, int> places; // by name
    for (const QString &folder : m_folders) {
        const bool isSaved = folder == m_saved.files;
        // The record of a saved "a.pdf" is "a.pdf" in the folder for records; elsewhere it lies
        // beside the file as "a.pdf.record".
        const QString suffix = isSaved ? QString() : RecordSuffix;
        const QDir recordFolder(isSaved ? m_saved.records : folder);
        const QStringList recordList
            = recordFolder.entryList({QLatin1Char('*') + suffix}, All, QDir::Unsorted);
        const QSet<QString> records(recordList.begin(), recordList.end());
        for (const QFileInfo &entry : QDir(folder).entryInfoList(All, QDir::Unsorted)) {
            const QString name = entry.fileName();
            const QString recordName = name + suffix;
            const bool hasRecord = records.contains(recordName);
            // Converted courseware is a folder, too, but has a record. One without is just a
            // folder that somebody made, and isn't listed.
            const bool isUsersFolder = entry.isDir() && !hasRecord;
            // The second condition skips the records themselves where they lie among the files.
            if (isUsersFolder || (!isSaved && records.contains(name)))
                continue;
            if (places.contains(name)) { // it was replaced
                // The entry stays that of the earlier folder, but no longer counts as own, since
                // it stands in for a file that a later folder brings.
                files[places.value(name)].isOwn = false;
                continue;
            }
            // Positions hold only while files are appended, so sorting has to wait until all
            // folders are done.
            places.insert(name, files.size());
            const bool isOwn = isSaved ? hasRecord : folder == OnlineDocument::folder();
            const QJsonObject record
                = hasRecord ? JsonFile::read(recordFolder.filePath(recordName)) : QJsonObject();
            // The shown name may come from the record, but the id is always that of the name on
            // disk. A folder has size 0.
            files += File{idOf(name), record.value(QStringLiteral("name")).toString(name),
                entry.isDir() ? 0 : entry.size(), entry.filePath(), record, isOwn};
            // With a record, its folder says whether this is a task. Without one, a file counts as
            // given when it lies among the saved files of a user's own disk.
            files.last().isGiven = hasRecord ? record.value(QStringLiteral("folderName")) == Homework
                                             : isSaved && m_isUsersOwn;
        }
    }
    // By the shown name, which may differ from the one on disk.
    std::sort(files.begin(), files.end(), [](const File &one, const File &other) {
        return one.name.compare(other.name, Qt::CaseInsensitive) < 0;
    });
    return files;
}

quint64 CoursewareFolder::ownerOf(const File &file, quint64 user) const
{
    // A file whose record names nobody belongs to the teacher, or, when none is known, to whoever
    // asks.
    if (file.owner() != 0)
        return file.owner();
    return m_teacher != 0 ? m_teacher : user;
}

QSet<quint64> CoursewareFolder::teachers() const
{
    return Users::teachers() << m_teacher;
}

QJsonArray CoursewareFolder::listing(quint64 user) const
{
    return listing(files(), user);
}

// Gives one entry for each file in the same order, which withRecords() relies on. What is the same
// for all files is fetched once, before the loop.
QJsonArray CoursewareFolder::listing(const QVector<File> &files, quint64 user) const
{
    enum Source { NotNamed = 0, Others = 2 }; // by which windows of one file are the same for all
    const QJsonArray recent = CloudData::list(Recent).value(QString::number(user)).toArray();
    const QHash<quint64, QString> senders = SentFiles::sendersTo(user);
    const QJsonObject names = Users::names();
    const QSet<quint64> teachers = this->teachers();
    QJsonArray list;
    for (const File &file : files) {
        const quint64 owner = ownerOf(file, user);
        // Only files of classmates carry the owner's name; for the user's own and those of
        // teachers it stays empty.
        const bool isClassmates = owner != user && !teachers.contains(owner);
        list.append(QJsonObject{
            {QStringLiteral("userFileId"), qint64(file.id)},
            {QStringLiteral("fileId"), qint64(file.id)},
            {QStringLiteral("fileName"), file.name},
            {QStringLiteral("fileSize"), kilobytes(file.size)},
            {QStringLiteral("ownerUid"), qint64(owner)},
            {QStringLiteral("fileSource"), owner == user ? NotNamed : Others},
            {QStringLiteral("ownerName"),
                isClassmates ? names.value(QString::number(owner)).toString() : QString()},
            {QStringLiteral("folderName"), file.record.value(QStringLiteral("folderName"))},
            {QStringLiteral("isRecent"), recent.contains(qint64(file.id))},
            {QStringLiteral("savedOn"),
                file.isOwn ? QFileInfo(file.path).lastModified().toString(Qt::ISODate) : QString()},
            {QStringLiteral("senderName"), senders.value(file.id)},
        });
    }
    return list;
}

// Who looks, and what that takes for all files.
struct CoursewareFolder::Viewer
{
    quint64 id;
    bool isTeacher;
    QSet<quint64> teachers;
    QHash<quint64, QString> senders; // of files that were sent to him
};

// Gathers what placesOf() and isShown() decide by, so that neither has to know files or records.
ListedFile CoursewareFolder::seenBy(const Viewer &viewer, const File &file) const
{
    const quint64 owner = ownerOf(file, viewer.id);
    ListedFile listed;
    listed.name = file.name;
    // The viewer himself is checked first: a teacher's own files are "User" to him, not "Teacher".
    listed.owner = owner == viewer.id     ? ListedFile::User
        : viewer.teachers.contains(owner) ? ListedFile::Teacher
                                          : ListedFile::Student;
    listed.isSavedByUser = file.savedBy() == viewer.id;
    listed.isTeacherLooking = viewer.isTeacher;
    listed.isOfLesson = !file.isOwn && !m_isUsersOwn;
    listed.isOfClass = file.record.value(QStringLiteral("isOfClass")).toBool();
    listed.isGiven = file.isGiven;
    listed.isOfSchool = file.record.value(QStringLiteral("isOfSchool")).toBool();
    listed.isSent = viewer.senders.contains(file.id);
    listed.isHandedIn = !HandedIn::folderOf(file).isEmpty();
    listed.isCorrected = !file.corrector.isEmpty();
    listed.isChanged = file.isChanged;
    return listed;
}

// Adds to each entry of listing() what depends on the viewer, and the whole record as text. Both
// lists are walked with one index, so they must keep the same order.
QJsonArray CoursewareFolder::withRecords(
    Listed what, const QVector<File> &files, const Viewer &viewer, const QString &server) const
{
    QJsonArray list = listing(files, viewer.id);
    for (int i = 0; i < files.size(); ++i) {
        const File &file = files.at(i);
        ListedFile listed = seenBy(viewer, file);
        listed.isCopy = what == Copies;
        QJsonObject entry = list.at(i).toObject();
        entry.insert(QStringLiteral("places"), placesOf(listed));
        entry.insert(QStringLiteral("isHandedIn"), listed.isHandedIn);
        // What a class has drawn is everybody's, whoever has saved it.
        const bool isClassBoard = file.record.contains(QStringLiteral("classBoard"));
        entry.insert(QStringLiteral("isSavedByUser"), listed.isSavedByUser && !isClassBoard);
        entry.insert(QStringLiteral("corrector"), file.corrector);
        entry.insert(QStringLiteral("transitionFiles"),
            QString(QLatin1Char('/') + (listed.isHandedIn ? HandedIn::folderOf(file) : FilesPath)));
        entry.insert(QStringLiteral("transitionData"), file.recordText(server.toUtf8()));
        // toObject() gave a copy, so the changed entry has to be put back.
        list.replace(i, entry);
    }
    return list;
}

QJsonObject CoursewareFolder::lists(quint64 user, bool isTeacher, const QString &server) const
{
    const Viewer viewer{user, isTeacher, teachers(), SentFiles::sendersTo(user)};
    const auto isHidden = [&](const File &file) { return !isShown(seenBy(viewer, file)); };
    QVector<File> disk = files();
    // Hidden files go before the entries are made, so that their records never reach the client.
    disk.erase(std::remove_if(disk.begin(), disk.end(), isHidden), disk.end());
    const QVector<File> others = HandedIn::putOwn(disk, user);
    // A teacher gets all that was handed in, others only what putOwn() returns for them.
    const QVector<File> copies = isTeacher ? HandedIn::all() : others;
    return {{QStringLiteral("files"), withRecords(DiskFiles, disk, viewer, server)},
        {QStringLiteral("handedIn"), withRecords(Copies, copies, viewer, server)}};
}

CloudAnswer CoursewareFolder::listAll(const CloudRequest &request) const
{
    // A disk that is away must not look like an empty one, so this fails instead of sending an
    // empty list.
    if (!QFileInfo::exists(usersFolder()) || areRecordsAway())
        return CloudAnswer::failure(NoSuchFile);
    const quint64 user = request.fields.value(QStringLiteral("UID")).toULongLong();
    const QString server = QStringLiteral("http://") + QString::fromLatin1(request.headers.value("host"));
    const bool isTeacher = request.fields.contains(QStringLiteral("isTeacher")); // or assistant
    // Holds copies of all it uses, this object among them, because it goes to a thread pool and
    // may run when the request is gone.
    const auto list = [=, disk = *this] { return CloudAnswer::success(disk.lists(user, isTeacher, server)); };
    return besideOthers(
        QThreadPool::globalInstance(), list, [](const CloudAnswer &answer) { return answer; });
}

// Pages of users get no further than other websites: each is shown under a name of its own, so that browser
// and client keep it apart from the service's pages and from all other files. Those it may show and run, but
// not read. The service's pages run nothing of theirs.
CloudAnswer CoursewareFolder::answer(const CloudRequest &request) const
{
    const QByteArray host = request.headers.value("host");
    const bool isOwnName = host.isEmpty() || host.startsWith("127.0.0.1:");
    const bool isPage = request.headers.value("accept").startsWith("text/html");
    const bool isScript = isOwnName && request.isForScript();
    if (request.path.startsWith(FilesPath)) {
        const CloudAnswer file = KeptVersions::asAsked(request, content(request.path.mid(FilesPath.size())));
        // Checked before any redirect: a script that the service's page would run must not come
        // from a user's file.
        if (isScript && isOfUser(file))
            return CloudAnswer::refused(Forbidden);
        const QByteArray page = pageName(request.path);
        const bool isUsersPage = isPage && isOfUser(file);
        // A file is sent under the name made from its own path, or under the service's name unless
        // it is a user's page.
        if (host.startsWith(page) || (isOwnName && !isUsersPage))
            return KeptVersions::keepIfAsked(request, file);
        return CloudAnswer::elsewhere("http://" + (isUsersPage ? page : QByteArray("127.0.0.1"))
            + host.mid(host.indexOf(':')) + '/' + QUrl::toPercentEncoding(request.path, "/"));
    }
    // Names of users' pages lead to courseware only, never to the service's pages or its orders.
    if (!isOwnName)
        return CloudAnswer::notFound();
    if (request.isForeign()) {
        // A link on another website may open a page here. It goes straight to serviceAnswer(),
        // past all routes, so it can't give an order; anything else from there is refused.
        const bool isVisit = request.headers.value("sec-fetch-mode") == "navigate";
        return isVisit ? serviceAnswer(request.path) : CloudAnswer::refused(Forbidden);
    }
    const CloudAnswer answer = serve(request);
    return (isPage || isScript) && isOfUser(answer) ? CloudAnswer::refused(Forbidden)
                                                    : answer; // handed in, as no page
}

bool CoursewareFolder::isOfUser(const CloudAnswer &answer) const
{
    const QString &file = answer.bodyFile; // may be a link to a file elsewhere
    const QString kept = QDir(CloudData::path(QString())).canonicalPath();
    // The first test takes the path as it is named, so a link in the user's folder counts as his
    // wherever it leads. The second follows links, so it also finds what ends in the cloud's own
    // data. An answer without a file is nobody's.
    return file.startsWith(usersFolder() + QLatin1Char('/'))
        || QFileInfo(file).canonicalFilePath().startsWith(kept + QLatin1Char('/'));
}

CloudAnswer CoursewareFolder::serve(const CloudRequest &request) const
{
    // Links, typed addresses and those that members name lead to pages and files here, but order nothing.
    const CloudRoute *route = CloudRoute::find(request.path);
    // Without POST only routes that stand for folders are asked. The path of an order then gives
    // what the service's folders hold there, or 404.
    if (request.method != "POST")
        return route && route->isFolder() ? route->answer(*this, request) : serviceAnswer(request.path);
    return route ? route->answer(*this, request) : serviceAnswer(request.path);
}

CloudAnswer CoursewareFolder::ofFile(
    const CloudRequest &request, const FileAnswer &answer, const QStringList &idFields) const
{
    // The order of the names matters: the first that the request has is used, even if a later one
    // is there as well. With none of them the id is 0.
    const auto field = std::find_if(idFields.begin(), idFields.end(),
        [&request](const QString &field) { return request.fields.contains(field); });
    const quint64 id = field == idFields.end() ? 0 : request.fields.value(*field).toULongLong();
    // Read from disk for each request, so files that have come, gone or been replaced since the
    // last one are noticed.
    const QVector<File> known = allFiles();
    const auto file
        = std::find_if(known.begin(), known.end(), [id](const File &file) { return file.id == id; });
    return file == known.end() ? CloudAnswer::failure(NoSuchFile) : answer(*file);
}

CloudAnswer CoursewareFolder::content(const QString &path) const
{
    // Searches in the order of allFiles(), so that the content comes from the same folder as the
    // entry in the list.
    for (const QString &folder : m_folders) {
        const QString file = findIn(folder, path);
        if (!file.isEmpty())
            return CloudAnswer::file(file);
    }
    return CloudAnswer::notFound();
}

// A file or folder at the asked address, or "ADDRESS.json" with the data of a successful answer.
CloudAnswer CoursewareFolder::serviceAnswer(const QString &path) const
{
    // Comes before the samples, so that a user's own disk shows this one folder for homework
    // whatever they hold.
    if (path == CloudApi::Folders && m_isUsersOwn) {
        const QString name = QStringLiteral("name"), folders = QStringLiteral("folders");
        const QJsonObject homework{{name, Homework}, {QStringLiteral("folderId"), CloudApi::HomeworkFolder}};
        return CloudAnswer::success(QJsonArray{
            QJsonObject{{name, QStringLiteral("My cloud disk")}, {folders, QJsonArray{homework}}}});
    }
    for (const QString &folder : m_serviceFolders) {
        const QString file = findIn(folder, path);
        if (!file.isEmpty())
            return CloudAnswer::file(file);
        // For "a/b" this looks for "a/b.json", but only where the folder has no "a/b" itself.
        const QString data = findIn(folder, path + QStringLiteral(".json"));
        if (!data.isEmpty()) {
            const QJsonDocument document = QJsonDocument::fromJson(WholeFile::read(data));
            // What is no array goes out as an object, an empty one if the text can't be parsed.
            return CloudAnswer::success(
                document.isArray() ? QJsonValue(document.array()) : document.object());
        }
    }
    // A missing configuration is answered as an empty one, where any other path gets 404.
    return path == CloudApi::Configuration ? CloudAnswer::success(QJsonObject()) : CloudAnswer::notFound();
}
