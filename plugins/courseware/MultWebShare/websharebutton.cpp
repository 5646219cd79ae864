/*
 * Turns hover events into buttonstatus, sent only on a change; keyboard focus is signalled
 * separately.
 */
#include "MultWebShare/websharebutton.h"

#include <QEvent>

bool webShareButton::event(QEvent *event)
{
    switch (event->type()) {
    case QEvent::HoverEnter:
        setHovered(isEnabled());
        break;
    case QEvent::HoverLeave:
    case QEvent::Leave:
    case QEvent::Hide:
        setHovered(false);
        break;
    default:
        // A button disabled under the pointer is no longer hovered from its next event on.
        setHovered(m_hovered && isEnabled());
    }
    return QPushButton::event(event);
}

void webShareButton::setHovered(bool hovered)
{
    if (hovered == m_hovered)
        return;
    m_hovered = hovered;
    emit buttonstatus(hovered);
}
