/*
 * Keeps the latest picture in m_picture, patches cells into it and paints from it, black while
 * there is none.
 */
#include "kvosharevideoplayer.h"

#include <QPainter>
#include <QPaintEvent>

KvoShareVideoPlayer::KvoShareVideoPlayer(QWidget *parent)
    : QWidget(parent)
{
    setAttribute(Qt::WA_OpaquePaintEvent);
}

void KvoShareVideoPlayer::updateWholePixmap(const QPixmap &picture)
{
    m_picture = picture;
    resize(picture.size() / picture.devicePixelRatio());
    update();
}

void KvoShareVideoPlayer::updateCell(QRect rect, QPixmap picture)
{
    // Cells that arrive before the first whole picture are dropped, as there is nothing to paint
    // them into.
    if (m_picture.isNull())
        return;
    QPainter(&m_picture).drawPixmap(rect, picture);
    update(rect);
}

void KvoShareVideoPlayer::paintEvent(QPaintEvent *event)
{
    QPainter painter(this);
    if (m_picture.isNull())
        painter.fillRect(event->rect(), Qt::black);
    else
        painter.drawPixmap(0, 0, m_picture);
}
