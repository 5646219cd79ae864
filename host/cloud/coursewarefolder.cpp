#include "coursewarefolder.h"

#include "cloudroute.h"
#include "filerecord.h"
#include "folderway.h"
#include "onlinedocument.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/wholefile.h>

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDir>
#include <QDirIterator>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QSet>
#include <QTemporaryDir>
#include <QUrl>

#include <algorithm>

namespace {

const QString FilesPath = QStringLiteral("courseware/");
const QString OrganisationDownload = QStringLiteral("cloudspace/api/organization/download");

// Requests for the detail of a file and for its address. Some are the windows' own, with fields of their own.
const QStringList DetailPaths{
    CloudApi::FileDetail,
    CloudApi::FileDetailWithoutLogin,
    CloudApi::SharedFileDetail,
    CloudApi::SharedFileDetailWithoutLogin,
    QStringLiteral("clouddisk/api/getFileInfo"),
    QStringLiteral("clouddisk/api/mavodesk/getFileInfo"),
    QStringLiteral("cloudspace/api/appendix/getFileInfo"),
    QStringLiteral("cloudspace/api/organization/fileinfo/get"),
};
const QStringList DownloadPaths{
    CloudApi::FileDownload,
    CloudApi::SharedFileDownload,
    QStringLiteral("clouddisk/api/mavodesk/download"),
    QStringLiteral("cloudspace/api/appendix/downloadSourceFile"),
    QStringLiteral("lms/app/file/getDownInfo"),
    OrganisationDownload,
};
const QStringList EditPaths{CloudApi::EditFile, CloudApi::EditOrganisationFile};
const QStringList IdFields{QStringLiteral("userFileId"), QStringLiteral("fileId"), QStringLiteral("originId"),
    QStringLiteral("orgFileId"), QStringLiteral("fileIds")};

// Copies into a folder, with the field that names the file.
const QMap<QString, QString> CopyPaths{
    {CloudApi::SaveClassFile, QStringLiteral("fileIds")},
    {CloudApi::SaveSharedFile, QStringLiteral("userFileId")},
    {QStringLiteral("cloudspace/api/organization/saveSharedFile"), QStringLiteral("shareId")},
    {QStringLiteral("cloudspace/api/organization/saveBaseFile"), QStringLiteral("originId")},
    {QStringLiteral("cloudspace/api/organization/copy"), QStringLiteral("orgFileIds")},
    {QStringLiteral("cloudspace/api/appendix/saveFile"), QStringLiteral("originId")},
    {QStringLiteral("clouddisk/api/saveAuthFile"), QStringLiteral("fileIdStr")},
    {QStringLiteral("api/homework.cloud.api.php"), QStringLiteral("fileId")},
};

// What is edited online: the last step but one is the suffix of the new file.
const QStringList ConvertPaths{
    QStringLiteral("cloudspace/api/eppt/convert"),
    QStringLiteral("cloudspace/api/edoc/convert"),
    QStringLiteral("cloudspace/api/organization/eppt/convert"),
    QStringLiteral("cloudspace/api/organization/edoc/convert"),
};

const QString RecentName = QStringLiteral(".recent"); // hidden, so it is no courseware

constexpr int NoSuchFile = 100;

quint64 askedId(const CloudRequest &request)
{
    if (CopyPaths.contains(request.path))
        return request.fields.value(CopyPaths.value(request.path)).toULongLong();
    for (const QString &field : IdFields) {
        if (request.fields.contains(field))
            return request.fields.value(field).toULongLong();
    }
    return 0;
}

qint64 kilobytes(qint64 bytes)
{
    return (bytes + 1023) / 1024;
}

qint64 sizeOf(const QFileInfo &entry)
{
    if (!entry.isDir())
        return entry.size();
    qint64 size = 0;
    QDirIterator files(entry.filePath(), QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        files.next();
        size += files.fileInfo().size();
    }
    return size;
}

// Type and outputs, as text. server: such as "http://127.0.0.1:8280".
QString recordOf(const CoursewareFolder::File &file, const QByteArray &server)
{
    QJsonObject record = FileRecord::of(QFileInfo(file.path));
    record.insert(QStringLiteral("sourceId"), qint64(file.id));
    record.insert(QStringLiteral("fileName"), file.name);
    record.insert(QStringLiteral("fileSize"), kilobytes(file.size));
    return QString::fromUtf8(
        QJsonDocument(record).toJson(QJsonDocument::Compact).replace("http://cloud/", server + '/'));
}

CloudAnswer detailOf(const CoursewareFolder::File &file, const CloudRequest &request)
{
    return CloudAnswer::success(QJsonObject{
        {QStringLiteral("path"), QString(QLatin1Char('/') + FilesPath)},
        {QStringLiteral("file"), recordOf(file, "http://" + request.headers.value("host"))},
        {QStringLiteral("ownerUid"), request.fields.value(QStringLiteral("ownerUid"))},
    });
}

// The requests differ in the name under which they expect the address.
CloudAnswer downloadOf(const CoursewareFolder::File &file, const QString &requestPath)
{
    const QString path
        = FilesPath + QString::fromLatin1(QUrl::toPercentEncoding(QFileInfo(file.path).fileName()));
    const QJsonObject data{
        {QStringLiteral("path"), path}, {QStringLiteral("filePath"), path}, {QStringLiteral("src"), path}};
    return requestPath == OrganisationDownload ? CloudAnswer::success(QJsonArray{data})
                                               : CloudAnswer::success(data);
}

// What lies there, or the front page of a folder; nothing outside the root, whatever the request says.
QString findIn(const QString &root, const QString &relativePath)
{
    const QString top = QDir(root).canonicalPath();
    const QString path = QFileInfo(root + QLatin1Char('/') + relativePath).canonicalFilePath();
    if (top.isEmpty() || !(path + QLatin1Char('/')).startsWith(top + QLatin1Char('/')))
        return QString();
    if (!QFileInfo(path).isDir())
        return path;
    const QString frontPage = path + QStringLiteral("/index.html");
    return QFileInfo::exists(frontPage) ? frontPage : QString();
}

// A folder for each kind of courseware, with one folder of that name in it.
QStringList samplesNamed(const QString &name)
{
    const QDir samples(QCoreApplication::applicationDirPath() + QStringLiteral("/../samples"));
    QStringList folders;
    for (const QString &kind : samples.entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name)) {
        const QString folder = samples.filePath(kind + QLatin1Char('/') + name);
        if (QFileInfo::exists(folder))
            folders += folder;
    }
    return folders;
}

} // namespace

CoursewareFolder::CoursewareFolder(const QString &folder)
    : m_uploads(std::make_shared<QTemporaryDir>())
    , m_folders({m_uploads->path(), folder})
{ }

CoursewareFolder CoursewareFolder::sample()
{
    CoursewareFolder lesson
        = sampleWithFiles(QCoreApplication::applicationDirPath() + QStringLiteral("/../courseware"));
    lesson.m_folders += samplesNamed(QStringLiteral("disk"));
    return lesson;
}

CoursewareFolder CoursewareFolder::sampleWithFiles(const QString &folder)
{
    CoursewareFolder files(folder);
    files.m_folders += OnlineDocument::folder();
    files.m_serviceFolders = samplesNamed(QStringLiteral("service"));
    return files;
}

quint64 CoursewareFolder::idOf(const QString &fileName)
{
    const QByteArray hash = QCryptographicHash::hash(fileName.toUtf8(), QCryptographicHash::Sha1);
    return hash.left(6).toHex().toULongLong(nullptr, 16); // exact also as a number in JSON
}

QVector<CoursewareFolder::File> CoursewareFolder::files() const
{
    QVector<File> listed = allFiles();
    const auto isHidden
        = [](const File &file) { return QFileInfo(file.path).fileName().startsWith(QLatin1Char('.')); };
    listed.erase(std::remove_if(listed.begin(), listed.end(), isHidden), listed.end());
    return listed;
}

QVector<CoursewareFolder::File> CoursewareFolder::allFiles() const
{
    QVector<File> files;
    QSet<QString> names; // a replaced file is there twice
    for (const QString &folder : m_folders) {
        const QFileInfoList entries
            = QDir(folder).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
        for (const QFileInfo &entry : entries) {
            if (entry.fileName().endsWith(FileRecord::Suffix) || names.contains(entry.fileName()))
                continue;
            names.insert(entry.fileName());
            files += File{
                idOf(entry.fileName()), FileRecord::shownName(entry), sizeOf(entry), entry.filePath()};
        }
    }
    std::sort(files.begin(), files.end(), [](const File &one, const File &other) {
        return one.name.compare(other.name, Qt::CaseInsensitive) < 0;
    });
    return files;
}

QJsonArray CoursewareFolder::listing(quint64 owner) const
{
    return listing(files(), owner);
}

QJsonArray CoursewareFolder::listing(const QVector<File> &files, quint64 owner) const
{
    const QList<QByteArray> recent = WholeFile::read(m_uploads->filePath(RecentName)).split('\n');
    QJsonArray list;
    for (const File &file : files) {
        list.append(QJsonObject{
            {QStringLiteral("userFileId"), qint64(file.id)},
            {QStringLiteral("fileId"), qint64(file.id)},
            {QStringLiteral("fileName"), file.name},
            {QStringLiteral("fileSize"), kilobytes(file.size)},
            {QStringLiteral("ownerUid"), qint64(owner)},
            {QStringLiteral("folderName"),
                FileRecord::of(QFileInfo(file.path)).value(QStringLiteral("folderName"))},
            {QStringLiteral("isRecent"), recent.contains(QByteArray::number(file.id))},
        });
    }
    return list;
}

QJsonArray CoursewareFolder::homework(quint64 owner, const QString &server) const
{
    const QVector<File> all = files(); // once: clients add some at any time
    QJsonArray list = listing(all, owner);
    for (int i = 0; i < all.size(); ++i) {
        QJsonObject entry = list.at(i).toObject();
        entry.insert(QStringLiteral("transitionFiles"), QString(QLatin1Char('/') + FilesPath));
        entry.insert(QStringLiteral("transitionData"), recordOf(all.at(i), server.toUtf8()));
        list.replace(i, entry);
    }
    return list;
}

CloudAnswer CoursewareFolder::answer(const CloudRequest &request) const
{
    if (request.path.startsWith(FilesPath))
        return content(request.path.mid(FilesPath.size()));

    if (request.path == CloudApi::UploadFile)
        return addFile(request);
    if (request.path == CloudApi::FindFile)
        return findFile(request.fields.value(QStringLiteral("fileName")));
    if (request.path == CloudApi::Breadcrumb || request.path == CloudApi::OrganisationBreadcrumb)
        return wayToFolder(request, serviceAnswer(CloudApi::Folders));
    if (request.path == CloudApi::AddRecentOpen)
        return keepRecent(request.fields.value(QStringLiteral("userFileId")));
    const bool asksForDetail = DetailPaths.contains(request.path);
    const bool isEdit = EditPaths.contains(request.path);
    const bool isCopy = CopyPaths.contains(request.path);
    const bool isConversion = ConvertPaths.contains(request.path);
    if (asksForDetail || isEdit || isCopy || isConversion || DownloadPaths.contains(request.path)) {
        const QVector<File> known = allFiles();
        const auto file = std::find_if(
            known.begin(), known.end(), [id = askedId(request)](const File &file) { return file.id == id; });
        if (file != known.end() && isEdit)
            return replaceFile(*file, request.body);
        if (file != known.end() && isCopy)
            return copyFile(*file, request);
        if (file != known.end() && isConversion)
            return convertFile(*file, request);
        if (file != known.end())
            return asksForDetail ? detailOf(*file, request) : downloadOf(*file, request.path);
        return CloudAnswer::failure(NoSuchFile);
    }
    if (request.path == CloudApi::FileStates
        && isEditedOnline(request.fields.value(QStringLiteral("filesIdStr"))))
        return CloudAnswer::success(QJsonArray{QJsonObject{{QStringLiteral("transitionState"), 2}}});
    if (const CloudRoute *route = CloudRoute::find(request.path))
        return route->answer(request);
    return serviceAnswer(request.path);
}

// A line for each that was opened.
CloudAnswer CoursewareFolder::keepRecent(const QString &id) const
{
    QFile recent(m_uploads->filePath(RecentName));
    const bool isKept = recent.open(QIODevice::Append) && recent.write(id.toUtf8() + '\n') > 0;
    return isKept ? CloudAnswer::success(QJsonObject()) : CloudAnswer::notKept();
}

bool CoursewareFolder::isEditedOnline(const QString &id) const
{
    const QVector<File> known = files();
    return std::any_of(known.begin(), known.end(), [&id](const File &file) {
        return QString::number(file.id) == id
            && (file.name.endsWith(QLatin1String(".eppt")) || file.name.endsWith(QLatin1String(".edoc")));
    });
}

CloudAnswer CoursewareFolder::content(const QString &path) const
{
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
    for (const QString &folder : m_serviceFolders) {
        const QString file = findIn(folder, path);
        if (!file.isEmpty())
            return CloudAnswer::file(file);
        const QString data = findIn(folder, path + QStringLiteral(".json"));
        if (!data.isEmpty()) {
            const QJsonDocument document = QJsonDocument::fromJson(WholeFile::read(data));
            return CloudAnswer::success(
                document.isArray() ? QJsonValue(document.array()) : document.object());
        }
    }
    return path == CloudApi::Configuration ? CloudAnswer::success(QJsonObject()) : CloudAnswer::notFound();
}
