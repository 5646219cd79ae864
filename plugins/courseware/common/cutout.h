#pragma once

#include <QBitmap>
#include <QWidget>

// Not all desktops blend windows: what a popup leaves free would be black there. Before it shows; its soft
// shadow goes, too.
inline void cutOut(QWidget *popup)
{
    const QImage shape = popup->grab().toImage().scaled(popup->size());
    popup->setMask(QBitmap::fromImage(shape.createAlphaMask(Qt::ThresholdAlphaDither)));
}
