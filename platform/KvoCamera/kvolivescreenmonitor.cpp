/*
 * Passes received pictures on at once, or in pull mode keeps the newest until it is asked for.
 */
#include "kvolivescreenmonitor.h"

#include "kvolivescreen.h"
#include "picturereceiver.h"

KvoLiveScreenMonitor::KvoLiveScreenMonitor(quint64 uid, uint shareType, bool)
    : m_receiver(std::make_unique<PictureReceiver>(uid, KvoLiveScreen::streamOf(shareType)))
{
    connect(m_receiver.get(), &PictureReceiver::shown, this, [this](const QImage &picture) {
        if (m_pulls)
            m_newest = picture;
        else
            emit imageReady(picture);
    });
}

KvoLiveScreenMonitor::~KvoLiveScreenMonitor() = default;

void KvoLiveScreenMonitor::requestOneImage()
{
    // Emptied on taking, so no picture is given twice; a second request before the next one
    // arrives stays unanswered.
    const QImage picture = std::exchange(m_newest, QImage());
    if (!picture.isNull())
        emit imageReady(picture);
}
