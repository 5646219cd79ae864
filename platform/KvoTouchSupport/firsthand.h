#pragma once

#include <QElapsedTimer>
#include <QPoint>
#include <QPointer>
#include <QWidget>
#include <QWindow>

class LastWriter;
class QMouseEvent;

// The one that has Qt's mouse: the pen, or the finger that came first. A menu gets all that this mouse does,
// also if somebody else has opened it: what the hand draws goes past it to the board.
class FirstHand final
{
public:
    explicit FirstHand(LastWriter &writer);

    bool work(QWindow *window, const QMouseEvent &event, bool isPen); // true: Qt needn't know

    bool isDown() const;
    bool isPenDown() const { return m_kind == Pen && isDown(); }
    bool isFingerDown() const { return m_kind == Finger && isDown(); }
    bool isAt(const QPoint &globalPos) const; // or its palm is
    bool mayBePalm() const; // it has only made a dot so far, or is known as one
    bool isResting() const; // so for longer than the first of two fingers that come together
    bool isPalm() const { return m_isPalm && isFingerDown(); }
    void stop(); // it is a palm: what it has drawn is void
    QWidget *pressed() const { return m_pressed; }
    QWidget *board() const; // on which it draws; null: on none
    bool isMenuBesideDrawing(const QObject *object) const; // what Qt's mouse does isn't meant for it

private:
    enum Kind { None, Pen, Finger };

    bool draw(const QMouseEvent &event);

    LastWriter &m_writer;
    Kind m_kind = None;
    QPoint m_start;
    QPoint m_place;
    QElapsedTimer m_sincePress;
    QPointer<QWindow> m_window; // where it was pressed
    QPointer<QWidget> m_pressed;
    QPointer<QWidget> m_drawnOn;
    bool m_isPalm = false;
    bool m_beginsBesideMenu = false;
};
