#pragma once

#include <QElapsedTimer>
#include <QEvent>
#include <QPoint>
#include <QPointer>
#include <QWidget>
#include <QWindow>

#include <map>
#include <optional>

class QMouseEvent;
class QTouchEvent;

// What one of several hands does to a widget that has grabbed KvoGesture::ManyHands.
class HandEvent final : public QEvent
{
public:
    enum Step { Press, Move, Release, Cancel }; // Cancel: the press wasn't meant

    HandEvent(int hand, Step step, const QPoint &place);

    static Type eventType();

    const int hand; // the same from press to release
    const Step step;
    const QPoint place; // global
};

// Qt has one mouse: that of the pen, or of the finger that came first. At a big board others write, press
// buttons and move windows meanwhile; here is how that gets there.
class OtherHands final
{
public:
    bool takeMouse(QWindow *window, const QMouseEvent &event); // false: it is of who has Qt's mouse
    void takeFingers(const QTouchEvent &event, bool inGesture);

    bool isPenDown() const { return m_mouse == OfPen && isMouseHeld(); }
    bool isFingerDown() const { return m_mouse == OfFinger && isMouseHeld(); } // that works as the mouse
    bool isMenuBesideDrawing(const QObject *object) const; // what Qt's mouse does isn't meant for it
    // At his place, while somebody else has begun something beside him: what that one has opened stays.
    bool goesOnWriting(const QPoint &place) const;
    void letLinesEnd(); // before a box opens, which takes the pen from everybody
    static bool drawApart(const QPoint &one, const QPoint &other); // two people, who have just begun

private:
    enum Mouse { Free, OfPen, OfFinger };
    struct Hand
    {
        QPoint start;
        QPoint place;
        QPointer<QWidget> target; // null: it does nothing
        bool hasPressed = false; // as a mouse
    };

    bool isMouseHeld() const;
    bool isOneDrawing() const;
    void press(int id, const QPoint &place);
    void move(int id, const QPoint &place);
    void release(int id);
    void tell(int id, HandEvent::Step step);
    static void workAsMouse(Hand &hand, HandEvent::Step step);
    bool draw(const QMouseEvent &event);
    bool isWrittenIn(QWidget *dragged) const;
    void writeAt(const QPoint &place);
    void workBeside(const QPoint &place);

    Mouse m_mouse = Free;
    QPoint m_mousePlace;
    QPointer<QWindow> m_window; // where the mouse was pressed
    QPointer<QWidget> m_pressed; // by the mouse
    QPointer<QWidget> m_drawnOn; // by the mouse
    bool m_beginsBesideMenu = false;
    QPoint m_writtenAt; // last, by anybody
    QElapsedTimer m_sinceWriting;
    std::optional<QPoint> m_besideAt; // where another one has pressed something else meanwhile
    bool m_areLinesEnding = false;
    std::map<int, Hand> m_hands;
};
