#pragma once

#include "handevent.h"

#include <QPointer>
#include <QWidget>
#include <QWindow>

// One that works while another hand has Qt's mouse. It writes on boards, presses buttons, and does all else
// with a mouse of its own. Places are global.
class FurtherHand final
{
public:
    FurtherHand(int id, QWindow *window, const QPoint &place, QWidget *target); // null: it does nothing

    void tell(HandEvent::Step step);
    void moveTo(const QPoint &place) { m_place = place; } // without telling
    void rest(); // it may be a palm: what it has drawn is void, and it draws once it moves
    bool isResting() const { return m_resting; }
    bool wantsToBegin() const { return m_resting && hasMoved(); }
    void begin(); // where it came down
    void stop() { m_target = m_resting = nullptr; } // it does nothing from now on

    QWindow *window() const { return m_window; } // in which it came down
    QPoint place() const { return m_place; }
    bool hasMoved() const; // farther than in a click
    QWidget *target() const { return m_target; }
    QWidget *board() const; // on which it draws; null: on none

private:
    void workAsMouse(HandEvent::Step step);

    int m_id;
    QPointer<QWindow> m_window;
    QPoint m_start;
    QPoint m_place;
    QPointer<QWidget> m_target;
    QPointer<QWidget> m_resting; // the board on which it lies
    bool m_hasPressed = false; // as a mouse
};
