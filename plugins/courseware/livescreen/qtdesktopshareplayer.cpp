/*
 * Keeps the newest image and paints it in the middle of the widget, in its own proportions.
 * drawImage() only stores it and asks for a repaint, so images that come faster than the painting
 * are skipped. pictureRect() works out the place without painting.
 */
#include "livescreen/qtdesktopshareplayer.h"

#include <QPainter>

QtDesktopSharePlayer::QtDesktopSharePlayer()
{
    // Qt doesn't clear the background now, so paintEvent() has to fill the borders itself.
    setAttribute(Qt::WA_OpaquePaintEvent);
}

void QtDesktopSharePlayer::drawImage(const QImage &image)
{
    m_image = image;
    update();
}

QRect QtDesktopSharePlayer::pictureRect() const
{
    const QRect place = contentsRect();
    if (m_image.isNull())
        return place;
    // 1920 x 1080 in a place of 800 x 600 gives 800 x 450, 75 below the top.
    const QSize size = m_image.size().scaled(place.size(), Qt::KeepAspectRatio);
    return QRect(
        place.topLeft() + QPoint((place.width() - size.width()) / 2, (place.height() - size.height()) / 2),
        size);
}

void QtDesktopSharePlayer::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    const QRect place = contentsRect();
    if (m_image.isNull()) {
        painter.fillRect(place, Qt::black);
        return;
    }
    if (m_image.size() == place.size()) {
        painter.drawImage(place, m_image);
        return;
    }

    const double ratio = devicePixelRatioF();
    const QSize devicePixels = (QSizeF(place.size()) * ratio).toSize();
    // Scaled to the pixels of the screen: at a ratio of 2, a place 800 wide gets up to 1600 of
    // them. The size is turned back into widget units below.
    const QImage scaled = m_image.size() == devicePixels
        ? m_image
        : m_image.scaled(devicePixels, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    const QSize size = (QSizeF(scaled.size()) / ratio).toSize();
    if (size != place.size())
        painter.fillRect(place, Qt::black);
    const QPoint offset(
        qRound((place.width() - size.width()) / 2.0), qRound((place.height() - size.height()) / 2.0));
    painter.drawImage(QRect(place.topLeft() + offset, size), scaled);
}
