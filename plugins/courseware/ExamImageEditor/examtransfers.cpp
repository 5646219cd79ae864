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
#include <KvoPainterBase/kvopainter.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QDebug>
#include <QUrl>

namespace {

constexpr int PreparedExam = 7; // business type

QString urlOf(const QJsonObject &record)
{
    return record.value(QLatin1String("url")).toString();
}

QString savedAs(const QJsonObject &record)
{
    return record.value(QLatin1String("whiteBoardMole")).toString() + urlOf(record);
}

} // namespace

QString ExamImageEditorWidget::pathOf(const QString &address)
{
    const QUrl url(address);
    return url.host().isEmpty() ? address : url.path(QUrl::FullyEncoded); // part of an address again
}

QStringList ExamImageEditorWidget::versions(const QJsonObject &record) const
{
    QStringList versions{pathOf(urlOf(record))};
    const QString url = m_exam.saved.value(savedAs(record)).url; // by which the page knows it from then on
    if (!url.isEmpty())
        versions.append(pathOf(url));
    return versions;
}

void ExamImageEditorWidget::downloadFileResource(std::function<void()> then)
{
    m_fetcher->cancel(); // what it brings would be taken for the current one's
    if (currentRecord().isEmpty())
        return;
    const QString path = pathOf(urlOf(currentRecord()));
    m_fetcher->fetch({path}, [=](const QString &error) {
        emit signalDownloadFileResourceFinish(error.isEmpty());
        if (!error.isEmpty()) {
            showMissing(error);
            return;
        }
        const auto saved = m_exam.saved.value(savedAs(currentRecord())).files;
        Picture picture;
        picture.path = PictureFetcher::localPath(path);
        picture.boardPath = saved && hasList() ? saved->boardPath : QString(); // else of an earlier list
        picture.skin = {{QStringLiteral("url"), path}};
        showPicture(picture, then);
    });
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
    const QString suffix = PictureFiles::fileSuffix(pathOf(urlOf(record)));
    PreparedPicture::prepare(imageViewer()->getPainter()->snapshot(), suffix, this,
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
                m_exam.saved.insert(savedAs(record), {files, url});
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
