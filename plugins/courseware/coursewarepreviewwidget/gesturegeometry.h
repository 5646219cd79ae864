#pragma once

#include <QRect>

// Where two fingers move a window to. It stays on the screen.
QRect panned(QRect window, const QPoint &delta, const QRect &screen);
// The size that two fingers give a window, around its old middle. What would lie outside the screen is cut
// off.
QRect scaled(
    const QRect &window, double horizontally, double vertically, const QSize &smallest, const QRect &screen);
