/*
 * Plays a film, plain or encrypted, in a VideoArea that it hands to its base as output. A mouse
 * button released over the area toggles playing, and a large icon lies over the picture while the
 * player is paused. Errors go to the area, which shows them until something has loaded.
 */
#include "videoform.h"

#include "common/textid.h"
#include "videoarea.h"

#include <KvoUtils/commoneventfilter.h>

#include <QGridLayout>
#include <QIcon>
#include <QLabel>
#include <QUrl>

VideoForm::VideoForm(QWidget *parent)
    : MediaFormBase(QStringLiteral("video"), parent)
    , m_area(new VideoArea(m_player, this))
    , m_playIcon(new QLabel(m_area))
{
    setOutput(m_area);
    auto *released = new CommonEventFilter(m_area, QEvent::MouseButtonRelease, [](QEvent *) { return true; });
    m_area->installEventFilter(released);
    connect(released, &CommonEventFilter::eventTriggred, this, &VideoForm::togglePlay);

    constexpr int IconSize = 64;
    m_playIcon->setObjectName(QStringLiteral("widget_play"));
    m_playIcon->setPixmap(
        QIcon(QStringLiteral(":/MediaWidget/images/MediaWidget/bigplay.svg")).pixmap(IconSize, IconSize));
    m_playIcon->hide();
    // Holds the icon alone; the area places its other children itself.
    auto *layout = new QGridLayout(m_area);
    layout->addWidget(m_playIcon, 0, 0, Qt::AlignCenter);
}

void VideoForm::setUrl(const QString &videoUrl, const QString &previewImageUrl, const M3u8Info &m3u8Info)
{
    // An address in m3u8Info wins over videoUrl. Mode and parameters are set for plain films too,
    // so that none keeps those of an encrypted one before it.
    const bool isEncrypted = !m3u8Info.fileUrl.isEmpty();
    m_player->setCryptoMode(isEncrypted);
    m_player->setCryptoHlsParam(m3u8Info.privateKey, m3u8Info.token, m3u8Info.auth);
    m_player->setFile(isEncrypted ? m3u8Info.fileUrl : videoUrl);
    m_player->play();
    m_area->downloadPreviewImage(QUrl(previewImageUrl));
}

void VideoForm::setVideoSize(const QSize &size)
{
    m_area->setVideoSize(size);
}

QMargins VideoForm::contentMargins() const
{
    return {0, 0, 0, m_bar->height()};
}

QWidget *VideoForm::outputWidget() const
{
    return m_area;
}

void VideoForm::showState(emPlayState state)
{
    // Not when stopped: then the cover stands alone.
    m_playIcon->setVisible(state == PlayPaused);
}

void VideoForm::showError()
{
    m_area->showError(trId("ID_microlectureform_ErrorTryReOpen"));
}
