/*
 * Works out where a window goes when two fingers move or stretch it, within a given room. panned()
 * keeps the size and shifts the window back; scaled() cuts off what stands out.
 */
#include "gesturegeometry.h"

QRect panned(QRect window, const QPoint &delta, const QRect &room)
{
    window.translate(delta);
    // Left and top are tested first, so a window larger than the room lines up with those edges.
    if (window.left() < room.left())
        window.moveLeft(room.left());
    else if (window.right() > room.right())
        window.moveRight(room.right());
    if (window.top() < room.top())
        window.moveTop(room.top());
    else if (window.bottom() > room.bottom())
        window.moveBottom(room.bottom());
    return window;
}

QRect scaled(
    const QRect &window, double horizontally, double vertically, const QSize &smallest, const QRect &room)
{
    const QSize size(int(window.width() * horizontally), int(window.height() * vertically));
    // expandedTo() comes last, so the smallest size wins: 400 x 300 halved is 200 x 150, but 320 x
    // 240 if that is the smallest.
    QRect result(QPoint(), size.boundedTo(room.size()).expandedTo(smallest));
    result.moveCenter(window.center());
    if (result.left() < room.left())
        result.setLeft(room.left());
    else if (result.right() > room.right())
        result.setRight(room.right());
    if (result.top() < room.top())
        result.setTop(room.top());
    else if (result.bottom() > room.bottom())
        result.setBottom(room.bottom());
    return result;
}
