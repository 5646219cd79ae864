#include "coursewarefolder.h"

#include <KvoBase/cloudapi.h>

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QMimeDatabase>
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
const QStringList IdFields{QStringLiteral("userFileId"), QStringLiteral("fileId"), QStringLiteral("originId"),
    QStringLiteral("orgFileId"), QStringLiteral("fileIds")};

constexpr int NoSuchFile = 100;

quint64 idOf(const QString &name)
{
    const QByteArray hash = QCryptographicHash::hash(name.toUtf8(), QCryptographicHash::Sha1);
    return hash.left(6).toHex().toULongLong(nullptr, 16); // exact also as a number in JSON
}

quint64 askedId(const CloudRequest &request)
{
    for (const QString &field : IdFields) {
        if (request.fields.contains(field))
            return request.fields.value(field).toULongLong();
    }
    return 0;
}

// The record that the service keeps of a converted file: its type, and where each output lies.
QJsonObject recordOf(const CoursewareFolder::File &file)
{
    const QString path = QString::fromLatin1(QUrl::toPercentEncoding(file.name));
    const QMimeType mimeType = QMimeDatabase().mimeTypeForFile(file.name, QMimeDatabase::MatchExtension);

    QString type;
    QJsonObject output;
    if (mimeType.inherits(QStringLiteral("application/pdf"))) {
        type = QStringLiteral("kvo-pdf");
        output.insert(QStringLiteral("NOOP"), QJsonObject{{QStringLiteral("path"), path}});
    } else if (mimeType.name().startsWith(QLatin1String("image/"))) {
        type = QStringLiteral("kvo-image");
        output.insert(QStringLiteral("IMAGE"),
            QJsonObject{{QStringLiteral("midsize"), path}, {QStringLiteral("large"), path}});
    } else if (mimeType.inherits(QStringLiteral("text/plain"))) {
        type = QStringLiteral("kvo-text");
        output.insert(QStringLiteral("SIZELIMITED"), QJsonObject{{QStringLiteral("path"), path}});
    }
    return {
        {QStringLiteral("kvoFileType"), type},
        {QStringLiteral("sourceId"), qint64(file.id)},
        {QStringLiteral("fileSize"), file.size},
        {QStringLiteral("output"), output},
    };
}

CloudAnswer detailOf(const CoursewareFolder::File &file)
{
    const QByteArray record = QJsonDocument(recordOf(file)).toJson(QJsonDocument::Compact);
    return CloudAnswer::success(QJsonObject{
        {QStringLiteral("path"), QString(QLatin1Char('/') + FilesPath)},
        {QStringLiteral("file"), QString::fromUtf8(record)},
    });
}

// The requests differ in the name under which they expect the address.
CloudAnswer downloadOf(const CoursewareFolder::File &file, const QString &requestPath)
{
    const QString path = FilesPath + QString::fromLatin1(QUrl::toPercentEncoding(file.name));
    const QJsonObject data{
        {QStringLiteral("path"), path}, {QStringLiteral("filePath"), path}, {QStringLiteral("src"), path}};
    return requestPath == OrganisationDownload ? CloudAnswer::success(QJsonArray{data})
                                               : CloudAnswer::success(data);
}

} // namespace

CoursewareFolder::CoursewareFolder(const QString &folder)
    : m_folder(folder)
{ }

CoursewareFolder CoursewareFolder::sample()
{
    return CoursewareFolder(QCoreApplication::applicationDirPath() + QStringLiteral("/../courseware"));
}

QVector<CoursewareFolder::File> CoursewareFolder::files() const
{
    QVector<File> files;
    const QFileInfoList entries = QDir(m_folder).entryInfoList(QDir::Files, QDir::Name | QDir::IgnoreCase);
    for (const QFileInfo &entry : entries)
        files += File{idOf(entry.fileName()), entry.fileName(), entry.size()};
    return files;
}

CloudAnswer CoursewareFolder::answer(const CloudRequest &request) const
{
    if (request.path == CloudApi::Configuration || request.path == CloudApi::AddRecentOpen)
        return CloudAnswer::success(QJsonObject());

    const bool isFile = request.path.startsWith(FilesPath);
    const quint64 id = isFile ? idOf(request.path.mid(FilesPath.size())) : askedId(request);
    const QVector<File> known = files();
    const auto file
        = std::find_if(known.begin(), known.end(), [id](const File &file) { return file.id == id; });
    const bool exists = file != known.end();

    if (isFile)
        return exists ? CloudAnswer::file(m_folder + QLatin1Char('/') + file->name) : CloudAnswer::notFound();
    if (DetailPaths.contains(request.path))
        return exists ? detailOf(*file) : CloudAnswer::failure(NoSuchFile);
    if (DownloadPaths.contains(request.path))
        return exists ? downloadOf(*file, request.path) : CloudAnswer::failure(NoSuchFile);
    return CloudAnswer::notFound();
}
