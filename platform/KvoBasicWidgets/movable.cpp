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
    const auto mouse = [event] { return static_cast<QMouseEvent *>(event); };
    switch (event->type()) {
    case QEvent::MouseButtonPress:
        m_isMoving = mouse()->button() == Qt::LeftButton;
        m_grip = mouse()->globalPos() - m_window->pos();
        break;
    case QEvent::MouseMove:
        if (m_isMoving)
            m_window->move(mouse()->globalPos() - m_grip);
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
