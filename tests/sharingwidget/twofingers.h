/*
 * Plays a two-finger gesture as touch events in ten even moves.
 */
#pragma once

#include <QLine>
#include <QTest>

// Moves two fingers over a window, from one pair of points to another.
inline void moveFingers(QWidget *window, const QLine &from, const QLine &to)
{
    static QTouchDevice *const screen = QTest::createTouchDevice();
    constexpr int steps = 10;

    QTest::touchEvent(window, screen).press(0, from.p1(), window).press(1, from.p2(), window);
    for (int step = 1; step <= steps; ++step) {
        // Multiplying comes first because QPoint rounds when divided: a distance of 4 divided by
        // 10 would give 0 at each step.
        QTest::touchEvent(window, screen)
            .move(0, from.p1() + (to.p1() - from.p1()) * step / steps, window)
            .move(1, from.p2() + (to.p2() - from.p2()) * step / steps, window);
    }
    QTest::touchEvent(window, screen).release(0, to.p1(), window).release(1, to.p2(), window);
}
