/*
 * Hands the pictures of one kind of screen to a PictureSender and passes on its signal when
 * somebody wants them.
 */
#include "kvolivescreen.h"

#include "picturesender.h"

KvoLiveScreen::KvoLiveScreen(ScreenShareCaptureInfoParams, uint shareType, float)
    : m_sender(std::make_unique<PictureSender>(streamOf(shareType)))
{
    connect(m_sender.get(), &PictureSender::wanted, this, &KvoLiveScreen::pictureWanted);
}

KvoLiveScreen::~KvoLiveScreen() = default;

// KvoLiveScreenMonitor builds its name here too, so both ends agree: type 3 gives "screen/3".
QByteArray KvoLiveScreen::streamOf(uint shareType)
{
    return "screen/" + QByteArray::number(shareType);
}

bool KvoLiveScreen::isWatched() const
{
    return m_sender->isWatched();
}

void KvoLiveScreen::pause()
{
    m_sender->setPaused(true);
}

void KvoLiveScreen::resume()
{
    m_sender->setPaused(false);
}

void KvoLiveScreen::sigForceKeyFrameOut()
{
    m_sender->sendComplete();
}

void KvoLiveScreen::sendBrowerImage(const QImage &image)
{
    m_sender->show(image);
}
