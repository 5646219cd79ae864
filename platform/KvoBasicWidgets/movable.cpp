/*
 * Watches a window's events and moves it while the left button is held, always keeping the point
 * that was gripped under the pointer.
 */
#include "movable.h"

#include <QMouseEvent>
#include <QWidget>

Movable::Movable(QWidget *window, MoveType)
    : QObject(window)
    , m_window(window)
{
    window->installEventFilter(this);
}

bool Movable::eventFilter(QObject *watched, QEvent *event)
{
    const auto place = [event] { return static_cast<QMouseEvent *>(event)->globalPos(); };
    switch (event->type()) {
    case QEvent::MouseButtonPress:
        m_isMoving = static_cast<QMouseEvent *>(event)->button() == Qt::LeftButton;
        // Pressed at 500, 300 in a window at 400, 250, the grip is 100, 50; the pointer at 520,
        // 310 then puts the window at 420, 260.
        m_grip = place() - m_window->pos();
        break;
    case QEvent::MouseMove:
        if (m_isMoving)
            m_window->move(place() - m_grip);
        break;
    case QEvent::MouseButtonRelease:
    case QEvent::Hide:
        m_isMoving = false;
        break;
    default:
        break;
    }
    return QObject::eventFilter(watched, event);
}
