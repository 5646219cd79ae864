/*
 * Saves a picture and its strokes to the cloud in a chain of asynchronous steps. The prepared
 * picture and board file are sent side by side, a counter waits for both answers, and then the
 * service is asked where the two new ids lie. m_record collects the results on the way and goes
 * out with saved(); a failed step leads to end(), which reports it instead. m_files is kept until
 * then, as the local files are moved to their final names last.
 */
#include "homeworkupload.h"

#include "common/textid.h"
#include "homeworkrecord.h"
#include "imagewindows/picturefetcher.h"
#include "imagewindows/preparedpicture.h"
#include "lmsgetfilesinfohttppod.h"

#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCommon/picturefiles.h>

#include <QBuffer>
#include <QDebug>
#include <QFile>
#include <QFileInfo>

using HomeworkRecord::text;

namespace {

constexpr int UnknownError = 104; // of the service

// The service keeps names without their ending.
QString withSuffixOf(const QString &path, const QString &fileName)
{
    // For a path ending in ".jpg", "page3" becomes "page3.jpg", while "Page3.JPG" stays as it is.
    const QString suffix = QLatin1Char('.') + QFileInfo(path).suffix();
    return fileName.endsWith(suffix, Qt::CaseInsensitive) ? fileName : fileName + suffix;
}

// Encodes the picture in memory as JPEG and then as text, since a JSON record can't hold raw
// bytes.
QString inBase64(const QImage &picture)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    picture.save(&buffer, "jpg");
    return QString::fromLatin1(buffer.data().toBase64());
}

} // namespace

HomeworkUpload::HomeworkUpload(
    const QJsonObject &record, const QString &fileName, quint64 sid, QObject *parent)
    : QObject(parent)
    , m_record(record)
    , m_fileName(fileName)
    , m_sid(sid)
{ }

void HomeworkUpload::start(BoardSnapshot board)
{
    PreparedPicture::prepare(std::move(board), PreparedPicture::Beside,
        PictureFiles::fileSuffix(text(m_record, "src")), this,
        [this](const std::shared_ptr<PreparedPicture> &files) {
            if (!files) {
                end(trId("ID_Download_CannotSave"));
                return;
            }
            m_files = files;
            // Set before the first send(), so that an early answer can't bring the count to zero
            // while the board file is still to be sent.
            m_sending = 2;
            send(files->picturePath, withSuffixOf(files->picturePath, m_fileName), "fileId");
            send(files->boardPath, QString(), "edb");
        });
}

// idKey is the field of the record that takes the new id. Only the pointer is captured, so it has
// to be a string literal, which outlasts the request.
void HomeworkUpload::send(const QString &path, const QString &fileName, const char *idKey)
{
    KvoHttpManager::uploadFileToNas(
        path, fileName,
        [this, idKey](const QSharedPointer<ResponsePod> &response) { onSent(*response, idKey); }, nullptr,
        true, QStringLiteral("作业"), QSharedPointer<CommonPostParamPod>::create(0, this));
}

void HomeworkUpload::onSent(const ResponsePod &response, const char *idKey)
{
    const QJsonObject file = response.getDataJsonObject();
    const QString id = text(file, "file_id");
    // An answer counts as success only with error number 1 and an id; a reply that came through
    // without an id is a failure too.
    if (!response.isOk() || response.pareseErrorNo() != 1 || id.isEmpty()) {
        m_error = WebProxyError::convertUploadHomeworkFileError(
            response.networkError(), response.pareseErrorNo(), QString());
    } else {
        m_record.insert(QLatin1String(idKey), id);
        if (idKey == QLatin1String("fileId"))
            m_record.insert(QStringLiteral("fileName"), text(file, "file_name"));
    }

    // Failed answers count as well: 2 becomes 1 and waits, 1 becomes 0 and goes on. So there is
    // one report at the end, and if both failed it has the error that came last.
    if (--m_sending > 0)
        return;
    if (m_error.isEmpty()) {
        askForPaths();
        return;
    }
    qInfo() << "upload files failed";
    end(m_error);
}

// Uploading gives only ids. One request asks for the records of both, from which takePaths gets
// the addresses.
void HomeworkUpload::askForPaths()
{
    const QVector<QString> ids{text(m_record, "fileId"), text(m_record, "edb")};
    LMSGetFilesInfoHttpPod::request(ids, m_sid, this)
        ->getFuture()
        .then(this, [this](const LMSGetFilesInfoHttpPod::Answer &answer) {
            const KvoNetworkResult &result = *std::get<1>(answer);
            if (result.isOk()) {
                takePaths(result.getDataJsonArray());
                return;
            }
            qInfo() << "get fileId failed";
            end(WebProxyError::convertUploadHomeworkFileError(
                result.qtNetworkError(), result.getErrorNo(), QString()));
        });
}

void HomeworkUpload::takePaths(const QJsonArray &fileRecords)
{
    // The old paths have to go first: if the answer lacked one of the new files, its old path
    // would pass the check below and be taken for the new one.
    m_record.remove(QStringLiteral("src"));
    m_record.remove(QStringLiteral("edb_src"));
    HomeworkRecord::takeFiles(m_record, fileRecords);
    const QString picture = text(m_record, "src");
    const QString board = text(m_record, "edb_src");
    if (picture.isEmpty() || board.isEmpty()) {
        end(WebProxyError::convertUploadHomeworkFileError(0, UnknownError, QString()));
        return;
    }

    // What is here needn't be fetched again.
    QFile::rename(m_files->picturePath, PictureFetcher::localPath(picture));
    QFile::rename(m_files->boardPath, PictureFetcher::localPath(board));
    m_record.insert(QStringLiteral("thumb"), inBase64(m_files->thumbnail));
    // Boards hold no marks of their own: those that the page knows are in the picture.
    if (m_record.value(QLatin1String("markInfo")).toObject().isEmpty())
        HomeworkRecord::clearMarks(m_record);
    // Deletion waits for the event loop, so m_record is still valid while the slots of saved()
    // run.
    deleteLater();
    emit saved(m_record, fileRecords);
}

void HomeworkUpload::end(const QString &error)
{
    // Nothing may follow the signal: if the parent window goes during it, this object goes too.
    deleteLater();
    emit failed(error); // shows a box: the window may be gone when this returns
}
