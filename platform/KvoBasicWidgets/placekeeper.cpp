/*
 * Notes where a window is when it gets its show event and, if the next expose finds it at 0, 0,
 * puts it back there once.
 */
#include "placekeeper.h"

#include <QEvent>
#include <QWindow>

PlaceKeeper::PlaceKeeper(QWindow *window)
    : QObject(window)
    , m_window(window)
{
    window->installEventFilter(this);
}

bool PlaceKeeper::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Show) {
        m_place = m_window->position();
    } else if (event->type() == QEvent::Expose) {
        if (m_window->position().isNull() && !m_place.isNull())
            m_window->setPosition(m_place);
        m_place = QPoint();
    }
    return false;
}
