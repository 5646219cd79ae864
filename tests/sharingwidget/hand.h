#pragma once

#include <QLine>
#include <QTest>
#include <QWidget>

// What a hand does to a widget, as the window system reports it. Points are the widget's own.
namespace Hand {

inline void click(QWidget *widget, const QPoint &pos, Qt::MouseButton button = Qt::LeftButton)
{
    QTest::mouseClick(widget->window()->windowHandle(), button, {}, widget->mapTo(widget->window(), pos));
}

inline void doubleClick(QWidget *widget, const QPoint &pos, Qt::MouseButton button = Qt::LeftButton)
{
    QTest::mouseDClick(widget->window()->windowHandle(), button, {}, widget->mapTo(widget->window(), pos));
}

inline void drag(QWidget *widget, const QPoint &from, const QPoint &to)
{
    QWindow *window = widget->window()->windowHandle();
    const QPoint start = widget->mapTo(widget->window(), from);
    const QPoint end = widget->mapTo(widget->window(), to);
    QTest::mousePress(window, Qt::LeftButton, {}, start);
    QTest::mouseMove(window, (start + end) / 2);
    QTest::mouseMove(window, end);
    QTest::mouseRelease(window, Qt::LeftButton, {}, end);
}

// From one pair of points to another.
inline void moveFingers(QWidget *window, const QLine &from, const QLine &to)
{
    static QTouchDevice *const screen = QTest::createTouchDevice();
    constexpr int steps = 10;

    QTest::touchEvent(window, screen).press(0, from.p1(), window).press(1, from.p2(), window);
    for (int step = 1; step <= steps; ++step) {
        QTest::touchEvent(window, screen)
            .move(0, from.p1() + (to.p1() - from.p1()) * step / steps, window)
            .move(1, from.p2() + (to.p2() - from.p2()) * step / steps, window);
    }
    QTest::touchEvent(window, screen).release(0, to.p1(), window).release(1, to.p2(), window);
}

} // namespace Hand
