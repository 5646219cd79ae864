// Sound and video.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/windowids.h"
#include "ppt/deckvideo.h"
#include "sharingwidgetmgr/dock.h"
#include "sharingwidgetmgr/fileopeners.h"
#include "sharingwidgetmgr/newwindow.h"
#include "video/mediaaudioshowwidget.h"
#include "video/mediavideoshowwidget.h"

#include <KvoBase/opaquecommonpod.h>

#include <QPointer>

namespace {

// Of the window, in reference units: neither lost in the classroom nor larger than it.
QSize fitVideoSize(const QSize &resolution)
{
    constexpr int Narrowest = 300, Widest = 1270, Highest = 540;
    if (resolution.isEmpty())
        return QSize(640, 360);

    const auto scaled = [](const QSize &size, double factor) {
        return QSize(int(size.width() * factor), int(size.height() * factor));
    };
    QSize size = resolution;
    if (size.width() < Narrowest)
        size = QSize(Narrowest, scaled(size, double(Narrowest) / size.width()).height());
    if (size.width() > Widest)
        size = QSize(Widest, scaled(size, double(Widest) / size.width()).height());
    if (size.height() > Highest)
        size = QSize(scaled(size, double(Highest) / size.height()).width(), Highest);
    return size.expandedTo(QSize(Narrowest, 1));
}

const bool opensVideos = FileOpeners::add(&CoursewareFileDetail::signalVideoFile,
    [](const ResolvedFile &file, const QString &url, const QString &thumbnailUrl, const QSize &resolution,
        const QString &m3u8Url, const QVariant &access) {
        file.manager()->createVideoWidget(file.key, file.id, file.name, url, resolution, thumbnailUrl,
            m3u8Url, false, access.value<M3u8Info>());
        file.restoreFromPackage();
    });
const bool opensSounds = FileOpeners::add(&CoursewareFileDetail::signalAudioFile,
    [](const ResolvedFile &file, const QString &url, const QSharedPointer<OpaqueCommonPod> &context) {
        file.manager()->createAudioWidget(file.key, file.id, file.name, url, QString(""), context);
        file.restoreFromPackage();
    });

} // namespace

void SharingWidgetMgr::createVideoWidget(FileKey fileKey, QString fileId, QString filename, QString fileUrl,
    QSize resolution, QString thumbnail, QString m3u8Url, bool isFromPpt, M3u8Info m3u8Info)
{
    if (!m_opener.canOpenNew(fileId, fileUrl))
        return;
    const bool isSlideVideo = fileId.startsWith(WindowIds::SlideVideo);
    if (SharingWidget *before = isSlideVideo ? m_windows.getPptVideoWidget() : nullptr)
        before->closeForClass(SharingWidget::Decided);

    const QPointer<MediaVideoShowWidget> window = new MediaVideoShowWidget(fileKey, this);
    m_opener.bindSharingWidgetSignal(window);
    window->setProperty("fromPpt", isFromPpt);
    const bool isOpen = m_opener.openNewWindow(window, {fitVideoSize(resolution)}, [&](const QRect &area) {
        window->openVideo(fileId, filename, fileUrl, area, thumbnail, m3u8Url, m3u8Info);
    });
    if (isOpen && isSlideVideo)
        window->onTogglePlay();
}

void SharingWidgetMgr::openSlideVideo(const QString &fileId, const DeckVideo &video)
{
    createVideoWidget(FileKey(), fileId, video.name, video.path, video.size, video.thumbnailPath, {}, true);
}

void SharingWidgetMgr::createAudioWidget(FileKey fileKey, QString fileId, QString filename, QString fileUrl,
    QString title, QSharedPointer<OpaqueCommonPod> pod)
{
    if (!m_opener.canOpenNew(fileId, fileUrl))
        return;

    auto *window = new MediaAudioShowWidget(fileKey, this, pod);
    m_opener.maskLmsWindowFor(window, pod);
    m_opener.bindSharingWidgetSignal(window);
    m_opener.openNewWindow(window, {MediaAudioShowWidget::OpeningSize},
        [&](const QRect &area) { window->openAudio(fileId, filename, fileUrl, area, title); });
}

// Sound goes to another device now.
void SharingWidgetMgr::reopenMediaWidget()
{
    struct Media
    {
        QString fileId;
        uchar clientId;
        QByteArray status;
        QByteArray extension;
        FileKey key;
        int volume;
        bool isShared;
        bool clientWaits; // to hear that it has closed
    };
    const bool fullScreen = getFullScreen();
    const bool allMinimised = m_dock->isAllMinimized();

    QList<Media> reopened;
    m_windows.forEach([&](SharingWidget *window) {
        const auto *player = qobject_cast<MediaWindowBase *>(window);
        if (!player)
            return;
        const bool clientWaits
            = disconnect(window, &SharingWidget::signalCoursewarePreviewFinished, this, nullptr);
        reopened.append({window->fileId(), window->getCreateClientID(),
            window->saveStatusToByteArray(MOLE::Palette), window->saveExtensionStatusToByteArray(),
            window->getFileKey(), player->volume(), window->isShared(), clientWaits});
        onCloseWidget(window, false);
    });
    setFullScreen(fullScreen, false);

    for (Media &media : reopened) {
        sharingInformSlot(media.status, 0, media.fileId, MOLE::Palette, media.clientId);
        auto *window = qobject_cast<MediaWindowBase *>(getSharingWidget(media.fileId));
        if (!window)
            continue;
        window->setVolume(media.volume);
        window->restoreExtensionStatusFromByteArray(media.extension, true);
        window->setFileKey(media.key);
        if (media.clientWaits)
            m_opener.bindSharingWidgetSignal(window);
        if (!media.isShared) {
            window->keepPrivate();
            window->setAuthority(m_authority);
            m_opener.maskLmsWindowFor(window, QSharedPointer<OpaqueCommonPod>::create(true));
        }
    }
    setWidgetMinimize(allMinimised, false, true, true);
}
