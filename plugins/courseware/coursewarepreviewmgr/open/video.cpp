// Videos, also those that slides play.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/webserver.h"
#include "coursewaredownloader/coursewaredownloader.h"
#include "coursewarepreviewwidget/coursewarepreviewwidget.h"
#include "ppt/deckvideo.h"
#include "video/videoformwithspeed.h"

namespace {

constexpr int SmallestWidth = 300;
constexpr QSize UsualSize(640, 360); // of a video whose own isn't known

} // namespace

void CoursewarePreviewMgr::openVideoFile(FileKey fileKey, QString fileUrl, QString thumbnailUrl,
    QSize resolution, QString m3u8Url, QVariant m3u8Info)
{
    auto *window = createPreviewWidget(fileKey);
    window->setContentWidget(window->createVideoForm(
        m3u8Url.isEmpty() ? fileUrl : m3u8Url, thumbnailUrl, resolution, true, m3u8Info.value<M3u8Info>()));
    showPreviewCentered(window);
}

// One at a time.
void CoursewarePreviewMgr::onPlayVideo(QString videoJson)
{
    const auto video = DeckVideo::read(videoJson);
    if (!video)
        return;
    FileKey key(FileKey::JsonVideo);
    key.allowOperate = false;
    if (m_slideVideo && m_slideVideoPath == video->path) {
        m_previewRequests.raiseExistingPreview(key);
        return;
    }
    if (m_slideVideo)
        m_slideVideo->close();

    key.fileName = video->name;
    key.fileType = QStringLiteral("kvo-video");
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->useWindowOptions = true;
    key.previewParams->modal = true;
    key.previewParams->widget = qobject_cast<QWidget *>(sender());
    m_slideVideo = createPreviewWidget(key);
    m_slideVideoPath = video->path;
    m_slideVideo->setContentWidget(
        m_slideVideo->createVideoForm(video->path, video->thumbnailPath, video->size, true, M3u8Info()));
    showPreviewCentered(m_slideVideo);
}

QWidget *CoursewarePreviewWidget::createVideoForm(
    QString fileUrl, QString thumbnailUrl, QSize resolution, bool joinWebBase, M3u8Info m3u8Info)
{
    m_fileTypeName = QStringLiteral("视频");
    auto *form = isRectangleStyle() ? new VideoFormWithSpeed(this) : new VideoForm(this);
    m_form.pause = [form] { form->pause(); };
    setDblClickTargetForFullScreen(form->outputWidget());
    setPrintButtonVisible(false);

    const QSize bar(0, form->contentMargins().bottom());
    const QSize size = resolution.isEmpty() ? UsualSize : resolution;
    const int leastHeight = qRound(double(SmallestWidth) * size.height() / size.width());
    resizeToContent(size + bar, QSize(SmallestWidth, leastHeight) + bar);
    form->setVideoSize(resolution);

    const auto address = [joinWebBase](const QString &path) {
        return joinWebBase && !path.isEmpty() ? onWebServer(path) : path;
    };
    m3u8Info.fileUrl = address(m3u8Info.fileUrl);
    if (!m3u8Info.fileUrl.isEmpty())
        setDownloadButtonVisible(false); // it can't be played elsewhere
    form->setUserFileId(m_fileKey.userFileId);
    form->setUrl(address(fileUrl), address(thumbnailUrl), m3u8Info);
    if (m_fileKey.previewParams)
        form->setStartPosition(m_fileKey.previewParams->startPosition);
    return form;
}
