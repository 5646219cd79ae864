/*
 * Sends files to the cloud as form uploads and turns the replies into the shape that each caller
 * expects. The request methods collect their fields and go through upload(), edits by way of
 * edit(); KvoHttpManager does the transfer. Each layer wraps the answer of the one above in a
 * lambda, so a reply passes back through them in turn and loses what its caller doesn't need.
 * Failures come by that answer too, not by the returned bool.
 */
#include "fileuploadmanager.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>
#include <KvoBase/webproxyerror.h>
#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>

#include <async/qtfuture.h>

#include <QBuffer>
#include <QtConcurrent>
#include <QTemporaryDir>

namespace {

using Fields = QMap<QString, QVariant>;

// Adds a field for the class only; for other origins the request says nothing.
void tellWhere(Fields &fields, SavedFrom from)
{
    if (from == SavedFrom::Class)
        fields.insert(QStringLiteral("savedInClass"), 1);
}

// Returns whether it is on its way, which it always is: a failure is answered.
bool upload(QString &taskId, const char *path, const Fields &fields, const QString &localPath,
    const FileUploadManager::ExamAnswer &answer, const FileUploadManager::Progress &progress = nullptr,
    const BaseVersions &base = {}, const QString &requestId = {})
{
    // Made here and not by the cloud, so the caller can cancel with it as soon as the request is
    // out. The reply's lambda keeps a copy, as the caller's string may be gone by then.
    taskId = KvoBaseUtils::createUuid();
    const auto onReply = [id = taskId, answer](const QSharedPointer<ResponsePod> &response) {
        KvoHttpResponseParser::commonParseDataObjectAndErrors(
            response, [&](const QJsonObject &data, int networkError, int errorNo, const QString &) {
                // Both must hold: the transfer worked, and the cloud reports 1, its code for
                // success. An errorNo of 0 is therefore a failure. Only failures get an error
                // text; on success it is empty.
                const bool isDone = networkError == 0 && errorNo == 1;
                answer(id, data, networkError, errorNo,
                    isDone ? QString() : WebProxyError::convertGeneralError(networkError, errorNo));
            });
    };
    KvoHttpManager::uploadFile(
        localPath, fields, QLatin1String(path), onReply, progress, {}, taskId, base, requestId);
    return true;
}

// The fields that edits of own and of organisation files share; the two differ in the path they
// are sent to.
Fields editFields(quint64 userFileId, quint64 courseId, int sourceKind, quint64 folderId, quint64 sid)
{
    return {{QStringLiteral("userFileId"), userFileId}, {QStringLiteral("courseId"), courseId},
        {QStringLiteral("sourceKind"), sourceKind}, {QStringLiteral("folderId"), folderId},
        {QStringLiteral("sid"), sid}};
}

// An edit keeps its file's id, so the reply's data is left out and only the outcome is passed on.
// No progress is told. The base versions go along to KvoHttpManager unchanged.
bool edit(QString &taskId, const char *path, const Fields &fields, const QString &localPath,
    const FileUploadManager::EditAnswer &answer, const BaseVersions &base)
{
    const auto onAnswer = [answer](const QString &id, const QJsonObject &, int networkError, int errorNo,
                              const QString &errorString) { answer(id, networkError, errorNo, errorString); };
    return upload(taskId, path, fields, localPath, onAnswer, nullptr, base);
}

// Without a prefix the field is still sent, but empty.
QString prefixOf(const FileUploadManager::Prefix &prefix)
{
    return prefix ? prefix->prefix() : QString();
}

} // namespace

FileUploadManager *FileUploadManager::instance()
{
    static FileUploadManager manager;
    return &manager;
}

bool FileUploadManager::requestUploadFile(QString &taskId, const QString &localPath, const QString &fileName,
    quint64 folderId, quint64 sid, const Prefix &prefix, const NewFileAnswer &answer,
    const Progress &progress, quint64 courseId, const QString &requestId, const FileOrigin &origin)
{
    // The file name is copied into the lambda, because the answer comes after this method has
    // returned.
    const auto onAnswer = [answer, fileName](const QString &id, const QJsonObject &data, int networkError,
                              int errorNo, const QString &errorString) {
        // By way of QVariant, so the id is read whether it comes as a number or as a string of
        // digits. It is 0 if missing, as after a failure.
        const quint64 userFileId = data.value(QLatin1String("userFileId")).toVariant().toULongLong();
        // The cloud may save under another name than the one asked for; if it names none, the
        // requested one is told.
        const QString savedName = data.value(QLatin1String("fileName")).toString(fileName);
        answer(id, networkError, errorNo, userFileId, savedName, errorString);
    };
    Fields fields{{QStringLiteral("fileName"), fileName}, {QStringLiteral("folderId"), folderId},
        {QStringLiteral("sid"), sid}, {QStringLiteral("courseId"), courseId},
        {QStringLiteral("pathPrefix"), prefixOf(prefix)}};
    // Both an empty id and "0" mean that the file is made of no other, so the field is left out.
    if (!origin.madeOf.isEmpty() && origin.madeOf != QLatin1String("0"))
        fields.insert(QStringLiteral("madeOf"), origin.madeOf);
    if (!origin.classBoard.isEmpty())
        fields.insert(QStringLiteral("classBoard"), origin.classBoard);
    // Ordinary edits by requestEditFileOnline() don't tell this; requestEditFileOnline1() does.
    tellWhere(fields, origin.from);
    return upload(taskId, CloudApi::UploadFile, fields, localPath, onAnswer, progress, {}, requestId);
}

void FileUploadManager::cancelUpload(const QString &taskId)
{
    KvoHttpManager::cancelUpload(taskId);
}

bool FileUploadManager::requestEditFileOnline(QString &taskId, quint64 userFileId, quint64 courseId,
    const QString &localPath, int sourceKind, quint64 folderId, quint64 sid, const EditAnswer &answer,
    const BaseVersions &base)
{
    return edit(taskId, CloudApi::EditFile, editFields(userFileId, courseId, sourceKind, folderId, sid),
        localPath, answer, base);
}

bool FileUploadManager::requestOrgEditFileOnline(QString &taskId, quint64 userFileId, quint64 courseId,
    const QString &localPath, int sourceKind, quint64 folderId, quint64 sid, const EditAnswer &answer,
    const BaseVersions &base)
{
    return edit(taskId, CloudApi::EditOrganisationFile,
        editFields(userFileId, courseId, sourceKind, folderId, sid), localPath, answer, base);
}

bool FileUploadManager::requestEditFileOnline1(QString &taskId, quint64 userFileId, quint64 courseId,
    const QString &localPath, int sourceKind, quint64 folderId, quint64 sid, const EditAnswer1 &answer,
    const BaseVersions &base, SavedFrom from)
{
    Fields fields = editFields(userFileId, courseId, sourceKind, folderId, sid);
    tellWhere(fields, from);
    // This answer has no task id but wants the file's id, which the reply isn't asked for: it is
    // the one that the caller gave.
    const auto onAnswer
        = [userFileId, answer](const QString &, int networkError, int errorNo, const QString &errorString) {
              answer(networkError, errorNo, userFileId, errorString);
          };
    return edit(taskId, CloudApi::EditFile, fields, localPath, onAnswer, base);
}

// Sends the prefix as its only field and hands the reply's data to the caller as it comes. The
// last two parameters have no effect.
bool FileUploadManager::requestUploadExamFile(
    QString &taskId, const QString &localPath, const ExamAnswer &answer, const Prefix &prefix, int, bool)
{
    return upload(taskId, CloudApi::UploadExamPicture, {{QStringLiteral("pathPrefix"), prefixOf(prefix)}},
        localPath, answer);
}

// Gives the picture's full web address once it is uploaded. The pixmap becomes an image on the
// calling thread, since pixmaps belong to the GUI thread; the image can then be encoded and
// written on a worker.
QFuture<QString> FileUploadManager::uploadBlackboardPicture(const QPixmap &picture)
{
    const auto address = KvoFuture::deferred<QString>();
    const auto onAnswer = [address](const QString &, const QJsonObject &data, int networkError, int errorNo,
                              const QString &) {
        const QString path = data.value(QLatin1String("path")).toString();
        // Success alone isn't enough: without a path there would be only the host, which is no
        // picture's address.
        if (networkError == 0 && errorNo == 1 && !path.isEmpty())
            address.complete(KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->webHost(), path}));
    };
    // Boards of many pages take a second.
    QtConcurrent::run([image = picture.toImage(), onAnswer] {
        // Lives until the end of this lambda and takes the file with it, so the file must have
        // been read by then.
        const QTemporaryDir folder; // read before upload() returns
        const QString path = folder.filePath(QStringLiteral("blackboard.png"));
        QByteArray png;
        QBuffer buffer(&png);
        QString taskId;
        // Encoded in memory first, so the file is written in one go; nothing is uploaded unless
        // both steps worked. The task id stays here, so this upload can't be cancelled by the
        // caller.
        if (image.save(&buffer, "PNG") && WholeFile::write(path, png))
            upload(taskId, CloudApi::UploadBlackboardPicture, {}, path, onAnswer);
    });
    return address.future();
}
