/*
 * Computes where a window ends up after a drag or a pinch, confined to the screen; panned() keeps
 * its size, scaled() its centre as far as possible.
 */
#include "gesturegeometry.h"

QRect panned(QRect window, const QPoint &delta, const QRect &screen)
{
    window.translate(delta);
    if (window.left() < screen.left())
        window.moveLeft(screen.left());
    else if (window.right() > screen.right())
        window.moveRight(screen.right());
    if (window.top() < screen.top())
        window.moveTop(screen.top());
    else if (window.bottom() > screen.bottom())
        window.moveBottom(screen.bottom());
    return window;
}

QRect scaled(
    const QRect &window, double horizontally, double vertically, const QSize &smallest, const QRect &screen)
{
    const QSize size(int(window.width() * horizontally), int(window.height() * vertically));
    QRect result(QPoint(), size.boundedTo(screen.size()).expandedTo(smallest));
    result.moveCenter(window.center());
    // Cuts off what reaches beyond the screen instead of moving it inside.
    return result & screen;
}
