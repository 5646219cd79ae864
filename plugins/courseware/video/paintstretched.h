#pragma once

#include <QPainter>
#include <QPixmap>
#include <QWidget>

// Pop-ups get their outline from a picture.
inline void paintStretched(QWidget *widget, const QString &picture)
{
    QPainter painter(widget);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(widget->rect(), QPixmap(picture));
}
