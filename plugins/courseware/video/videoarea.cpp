#include "videoarea.h"

#include <KvoCamera/kvoavplayer.h>
#include <KvoUtils/filedownloader.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/errorwidget.h>

#include <QLabel>

VideoArea::VideoArea(KvoAVPlayer *player, QWidget *parent)
    : QWidget(parent)
    , m_player(player)
    , m_cover(new QLabel(this))
    , m_error(new ErrorWidget(this))
{
    setObjectName(QStringLiteral("videoWidget"));
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(QStringLiteral("#videoWidget {background-color: black;}"));

    QWidget *surface = player->widget();
    surface->setParent(this);
    surface->lower();
    surface->show();
    m_cover->setObjectName(QStringLiteral("previewLabel"));
    m_cover->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_cover->setScaledContents(true);
    m_error->setObjectName(QStringLiteral("errorWidget"));
    m_error->setTheme(0);
    m_error->hide();

    connect(player, &KvoAVPlayer::stateChanged, this, &VideoArea::updateCover);
    connect(player, &KvoAVPlayer::seekFinished, this, &VideoArea::updateCover);
    connect(player, &KvoAVPlayer::loaded, m_error, &QWidget::hide);
}

void VideoArea::setVideoSize(const QSize &size)
{
    m_videoSize = size;
    place();
}

void VideoArea::downloadCover(const QUrl &url)
{
    if (url.fileName().isEmpty())
        return; // the service names none
    auto *download = new FileDownloader(url, this);
    connect(download, &FileDownloader::finished, this, [this, download] {
        m_cover->setPixmap(KvoUtils::loadFromData(download->downloadedData()));
        download->deleteLater();
    });
    connect(download, &FileDownloader::error, download, &FileDownloader::deleteLater);
    download->startDownload();
}

void VideoArea::showError(const QString &text)
{
    m_error->setErrorHint(text);
    m_error->show();
    m_error->raise();
}

void VideoArea::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    place();
}

void VideoArea::place()
{
    QRect picture = rect();
    if (m_videoSize.isValid())
        picture.setSize(m_videoSize.scaled(size(), Qt::KeepAspectRatio));
    picture.moveCenter(rect().center());
    m_player->widget()->setGeometry(picture);
    m_cover->setGeometry(picture);
    m_error->setGeometry(rect());
}

// At its start a video that doesn't play shows its cover, elsewhere the picture of that place.
void VideoArea::updateCover()
{
    constexpr int FirstPictureMs = 100; // a stream's stands a little behind its start
    m_cover->setVisible(m_player->state() != PlayPlaying && m_player->position() < FirstPictureMs);
}
