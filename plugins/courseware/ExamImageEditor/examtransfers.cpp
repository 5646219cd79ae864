// The files of the window's pictures, to this computer and back to the cloud.

#include "common/textid.h"
#include "examimageeditorwidget.h"
#include "imagewindows/picturefetcher.h"
#include "imagewindows/preparedpicture.h"

#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCommon/imageviewer.h>
#include <KvoCommon/picturefiles.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>
#include <KvoPainter/edbfile.h>
#include <KvoPainterBase/kvopainter.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QDebug>
#include <QFile>
#include <QUrl>

namespace {

constexpr int PreparedExam = 7; // business type

} // namespace

QString ExamImageEditorWidget::pathOf(const QString &address)
{
    const QUrl url(address);
    return url.host().isEmpty() ? address : url.path(QUrl::FullyEncoded); // part of an address again
}

QStringList ExamImageEditorWidget::versions(const QJsonObject &record) const
{
    return {pathOf(addressIn(record, SavedKey)), pathOf(addressIn(record, GivenKey))};
}

// Who brings the strokes finds them in the picture as it was saved last.
void ExamImageEditorWidget::downloadFileResource(std::function<void()> then)
{
    m_fetcher->cancel(); // what it brings would be taken for the current one's
    if (currentRecord().isEmpty())
        return;
    const QString saved = bringsStrokes() ? versions(currentRecord()).first() : QString();
    m_fetcher->fetch({saved}, [=](const QString &error) {
        if (error.isEmpty()) {
            m_fetcher->readBoard(saved, [=](const QByteArray &edb) { fetchBelow(edb, then); });
            return;
        }
        emit signalDownloadFileResourceFinish(false);
        showMissing(error);
    });
}

void ExamImageEditorWidget::fetchBelow(const QByteArray &edb, const std::function<void()> &then)
{
    const auto board = EdbFile::fromBytes(edb);
    const QJsonObject drawnOn = board ? board->background : QJsonObject();
    if (hasList())
        findBelow(drawnOn);
    m_fetcher->fetch({pathOf(addressIn(currentRecord(), BelowKey))}, [=](const QString &error) {
        // The saved one is here, and has all marks.
        const bool isFound = error.isEmpty() || (hasList() && !isWrittenOn(currentRecord()) && findBelow());
        emit signalDownloadFileResourceFinish(isFound);
        if (!isFound) {
            showMissing(error);
            return;
        }
        const QString below = pathOf(addressIn(currentRecord(), BelowKey));
        Picture picture;
        picture.path = PictureFetcher::localPath(below);
        picture.board = moleName(drawnOn) == currentMoleName() ? edb : QByteArray();
        QJsonArray past = drawnOn.value(UnsavedBoards::VersionsKey).toArray();
        past.append(versions(currentRecord()).first());
        picture.skin = {{BelowKey, below}, {QStringLiteral("whiteBoardMole"), currentMoleName()},
            {UnsavedBoards::VersionsKey, past}};
        showPicture(picture, then);
    });
}

// A picture without a board, or with one that was drawn elsewhere or for its writer alone, lies below itself.
// So does one on which somebody has written who didn't know better.
bool ExamImageEditorWidget::findBelow(const QJsonObject &drawnOn)
{
    const QJsonObject record = currentRecord();
    const QString given = addressIn(record, GivenKey);
    const QString saved = addressIn(record, SavedKey);
    const QJsonObject carried
        = recordOf(m_currentImageIndex, drawnOn.value(BelowKey).toString(), given, saved);
    QJsonObject found = recordOf(m_currentImageIndex, saved, given, saved);
    if (moleName(drawnOn) == moleName(carried) && !isWrittenOn(found))
        found = carried;
    if (moleName(found) == moleName(record))
        return false;
    m_shareArray.replace(m_currentImageIndex, found);
    return true;
}

void ExamImageEditorWidget::uploadFileResource(std::function<void(bool isSaved)> finished)
{
    const QJsonObject record = currentRecord();
    const int exam = m_exam.id;
    const int question = m_exam.question;
    const int index = m_currentImageIndex;
    const QString key = m_exam.imageKeys.value(index);
    const auto fail = [=](const QString &text) {
        const QPointer<ExamImageEditorWidget> guard(this);
        emit signalUploadFileResourceFinish(false, {QString(), ImageInfo::Failed, index, key});
        emit signalError(text);
        if (guard)
            finished(false);
    };

    startLoading();
    const QString suffix = PictureFiles::fileSuffix(pathOf(addressIn(record, BelowKey)));
    PreparedPicture::prepare(imageViewer()->getPainter()->snapshot(), PreparedPicture::Within, suffix, this,
        [=](const std::shared_ptr<PreparedPicture> &files) {
            if (!files) {
                fail(trId("ID_Download_CannotSave"));
                return;
            }
            const auto onSent = [=](const QString &url) {
                stopLoading();
                const ImageInfo image{url, ImageInfo::Uploaded, index, key};
                if (m_exam.imageKeys.value(index) == key)
                    noteSaved(index, url);
                else // other pictures have come meanwhile
                    m_exam.uploads.changeExamImageItem(exam, question, image);
                if (!m_exam.editedImageKeys.contains(key))
                    m_exam.editedImageKeys.append(key);
                // What is here needn't be fetched again.
                QFile::rename(files->picturePath, PictureFetcher::localPath(pathOf(url)));
                emit signalUploadFileResourceFinish(true, image);
                finished(true);
            };
            send(files, onSent, fail);
        });
}

void ExamImageEditorWidget::send(const std::shared_ptr<PreparedPicture> &files,
    const std::function<void(const QString &url)> &sent,
    const std::function<void(const QString &error)> &failed)
{
    const QPointer<ExamImageEditorWidget> guard(this);
    const auto onReply = [=](const QJsonObject &data, int networkError, int errorNo, const QString &) {
        const QString url = data.value(QLatin1String("imageUrl")).toString();
        if (!guard)
            return;
        if (networkError == 0 && errorNo == 1 && !url.isEmpty()) {
            sent(url);
            return;
        }
        qInfo() << "upload files failed" << networkError << errorNo;
        failed(WebProxyError::convertUploadExamFileError(networkError, errorNo));
    };

    if (m_exam.businessType == PreparedExam) {
        QString taskId;
        FileUploadManager::instance()->requestUploadExamFile(
            taskId, files->picturePath,
            [onReply](const QString &, const QJsonObject &data, int networkError, int errorNo,
                const QString &text) { onReply(data, networkError, errorNo, text); },
            QSharedPointer<CloudUploadPathPrefixPod>::create(QStringLiteral("06")), 0, false);
        return;
    }
    KvoHttpManager::requestUploadExamFileData(
        files->picturePath,
        [onReply](const QSharedPointer<ResponsePod> &response) {
            KvoHttpResponseParser::commonParseDataObjectAndErrors(response, onReply);
        },
        nullptr, true, QStringLiteral("测验"), QSharedPointer<CommonPostParamPod>::create(0, this));
}
