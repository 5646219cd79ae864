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

// Presses a widget and holds it. Ways lead from there, wherever the widget goes.
class Grip final
{
public:
    Grip(QWidget *widget, const QPoint &pos)
        : m_window(widget->window()->windowHandle())
        , m_start(widget->mapTo(widget->window(), pos))
    {
        QTest::mousePress(m_window, Qt::LeftButton, {}, m_start);
    }

    void move(const QPoint &way) const { QTest::mouseMove(m_window, m_start + way); }
    void release(const QPoint &way) const
    {
        QTest::mouseRelease(m_window, Qt::LeftButton, {}, m_start + way);
    }

private:
    QWindow *const m_window;
    const QPoint m_start;
};

inline void drag(QWidget *widget, const QPoint &from, const QPoint &to)
{
    const Grip grip(widget, from);
    const QPoint way = to - from;
    grip.move(way / 2);
    grip.move(way);
    grip.release(way);
}

inline QTouchDevice *touchScreen()
{
    static QTouchDevice *const screen = QTest::createTouchDevice();
    return screen;
}

inline void tap(QWidget *window, const QPoint &pos)
{
    QTest::touchEvent(window, touchScreen()).press(0, pos, window);
    QTest::touchEvent(window, touchScreen()).release(0, pos, window);
}

enum Fingers { Together, OneAfterAnother }; // the first is on its way when the second comes

// From one pair of points to another.
inline void moveFingers(QWidget *window, const QLine &from, const QLine &to, Fingers fingers = Together)
{
    QTouchDevice *const screen = touchScreen();
    constexpr int steps = 10;

    if (fingers == Together) {
        QTest::touchEvent(window, screen).press(0, from.p1(), window).press(1, from.p2(), window);
    } else {
        const QPoint onItsWay = (from.p1() + to.p1()) / 2;
        QTest::touchEvent(window, screen).press(0, from.p1(), window);
        QTest::touchEvent(window, screen).move(0, onItsWay, window);
        QTest::touchEvent(window, screen).move(0, onItsWay, window).press(1, from.p2(), window);
    }
    for (int step = 1; step <= steps; ++step) {
        QTest::touchEvent(window, screen)
            .move(0, from.p1() + (to.p1() - from.p1()) * step / steps, window)
            .move(1, from.p2() + (to.p2() - from.p2()) * step / steps, window);
    }
    QTest::touchEvent(window, screen).release(0, to.p1(), window).release(1, to.p2(), window);
}

} // namespace Hand
