/*
 * Stacks a player's surface, a cover picture, an error and a waiting ring in one black area. The
 * player's signals decide what shows: its state and finished seeks switch the cover, waiting
 * starts and stops the ring, and loading removes the error. The layers have no layout, so each
 * resize and each new video size places them again.
 */
#include "videoarea.h"

#include <KvoBasicWidgets/loadingspinnerwidget.h>
#include <KvoCamera/kvoavplayer.h>
#include <KvoCommon/pictureloader.h>
#include <KvoUtils/filedownloader.h>
#include <KvoWidgets/errorwidget.h>

#include <QLabel>

VideoArea::VideoArea(KvoAVPlayer *player, QWidget *parent)
    : QWidget(parent)
    , m_player(player)
    , m_previewLabel(new QLabel(this))
    , m_errorWidget(new ErrorWidget(this))
    , m_spinner(new LoadingSpinnerWidget(this, true, false))
{
    setObjectName(QStringLiteral("videoWidget"));
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(QStringLiteral("#videoWidget {background-color: black;}"));

    QWidget *surface = player->widget();
    surface->setParent(this);
    // Added last, the surface would lie over the cover, the error and the ring.
    surface->lower();
    // setParent() has hidden it.
    surface->show();
    m_previewLabel->setObjectName(QStringLiteral("previewLabel"));
    // Clicks on the cover go through to the area, where its owner can listen for them.
    m_previewLabel->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_previewLabel->setScaledContents(true);
    m_errorWidget->setObjectName(QStringLiteral("errorWidget"));
    m_errorWidget->setTheme(0);
    m_errorWidget->hide();

    constexpr int MomentMs = 400; // most seeks are over by then
    m_spinSoon.setSingleShot(true);
    m_spinSoon.setInterval(MomentMs);
    connect(&m_spinSoon, &QTimer::timeout, m_spinner, &LoadingSpinnerWidget::start);
    // The ring waits for the timer: a wait of 300 ms stops it before it fires, and nothing
    // flickers.
    connect(player, &KvoAVPlayer::waiting, this, [this](bool isWaiting) {
        if (isWaiting) {
            m_spinSoon.start();
        } else {
            m_spinSoon.stop();
            m_spinner->stop();
        }
    });
    connect(player, &KvoAVPlayer::stateChanged, this, &VideoArea::updatePreviewLabel);
    connect(player, &KvoAVPlayer::seekFinished, this, &VideoArea::updatePreviewLabel);
    connect(player, &KvoAVPlayer::loaded, m_errorWidget, &QWidget::hide);
}

void VideoArea::setVideoSize(const QSize &size)
{
    m_videoSize = size;
    place();
}

void VideoArea::downloadPreviewImage(const QUrl &url)
{
    if (url.fileName().isEmpty())
        return; // the service names none
    const auto show = [this](const ScaledPicture &picture) {
        constexpr QSize Enough(1920, 1080);
        if (!picture.isNull())
            m_previewLabel->setPixmap(QPixmap::fromImage(picture.atLeast(Enough)));
    };
    auto *loader = new PictureLoader(this);
    FileDownloader::fetch(
        url, this, [loader, show](const QByteArray &data) { loader->loadData(data, show); });
}

void VideoArea::showError(const QString &text)
{
    m_errorWidget->setErrorHint(text);
    m_errorWidget->show();
    // Also above children that were added to the area later, such as a play icon.
    m_errorWidget->raise();
}

void VideoArea::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    place();
}

void VideoArea::place()
{
    m_player->widget()->setGeometry(rect()); // which knows the film's real proportions
    QRect cover = rect();
    // A film of 1920×1080 in an area of 800×600 gets a cover of 800×450, with 75 pixels free above
    // and below.
    if (m_videoSize.isValid())
        cover.setSize(m_videoSize.scaled(size(), Qt::KeepAspectRatio));
    cover.moveCenter(rect().center());
    m_previewLabel->setGeometry(cover);
    m_errorWidget->setGeometry(rect());
}

// At its start a video that doesn't play shows its cover, elsewhere the picture of that place.
void VideoArea::updatePreviewLabel()
{
    constexpr int FirstPictureMs = 100; // a stream's stands a little behind its start
    // Paused at 60 ms it still shows the cover, paused at 5000 ms the film's own picture.
    m_previewLabel->setVisible(m_player->state() != PlayPlaying && m_player->position() < FirstPictureMs);
}
