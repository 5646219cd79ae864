#pragma once

#include <QRect>

// Where two fingers move a window to. It stays within its room.
QRect panned(QRect window, const QPoint &delta, const QRect &room);
// What they make of its size, around its old middle. What would stand out of the room is cut off; the
// smallest size wins over the room.
QRect scaled(
    const QRect &window, double horizontally, double vertically, const QSize &smallest, const QRect &room);
