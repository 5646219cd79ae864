/*
 * Opens a popup when the pointer enters its button or presses it, and closes it when the pointer
 * leaves, a press lands elsewhere or the window is deactivated. m_open is the index of the one
 * open popup, or -1. While it is open, a timer follows the pointer and a filter on the application
 * sees presses anywhere; close() ends both.
 */
#include "hoverpopups.h"

#include <QApplication>
#include <QCursor>
#include <QMouseEvent>
#include <QWidget>

namespace {

constexpr int CheckMs = 100;

// A missing or hidden widget holds nothing. With a reach of 30, a point 20 pixels outside the edge
// still counts and one 40 pixels outside does not.
bool holds(const QWidget *widget, const QPoint &globalPos, int reach)
{
    return widget && widget->isVisible()
        && widget->rect().adjusted(-reach, -reach, reach, reach).contains(widget->mapFromGlobal(globalPos));
}

} // namespace

void HoverPopups::add(const Popup &popup)
{
    if (m_popups.isEmpty()) {
        m_check.setInterval(CheckMs);
        connect(&m_check, &QTimer::timeout, this, &HoverPopups::followPointer);
    }
    popup.button->installEventFilter(this);
    m_popups.append(popup);
}

void HoverPopups::open(const Popup &popup)
{
    // The index comes from the address, so `popup` must be an element of m_popups and not a copy.
    const int index = int(&popup - m_popups.constData());
    if (index != m_open)
        close();
    m_open = index;
    place();
    popup.widget->show();
    popup.widget->raise();
    m_pointer = QCursor::pos();
    m_check.start();
    qApp->installEventFilter(this);
}

void HoverPopups::place()
{
    if (m_open >= 0)
        m_popups.at(m_open).widget->move(m_popups.at(m_open).place());
}

void HoverPopups::close()
{
    if (m_open < 0)
        return;
    // Copied and marked as closed before anything is hidden, so that a call of close() from a
    // handler finds nothing left to do.
    const Popup popup = m_popups.at(m_open);
    m_open = -1;
    m_check.stop();
    qApp->removeEventFilter(this);
    if (popup.companion)
        popup.companion->hide();
    popup.widget->hide();
    emit closed(popup.widget);
}

// Needs an open popup: the timer runs only while there is one, and eventFilter() checks m_open
// first.
bool HoverPopups::isInside(const QPoint &globalPos) const
{
    const Popup &popup = m_popups.at(m_open);
    return holds(popup.button, globalPos, 0) || holds(popup.widget, globalPos, popup.reach)
        || holds(popup.companion, globalPos, popup.reach);
}

// A finger may leave the pointer where it was.
void HoverPopups::followPointer()
{
    const QPoint pos = QCursor::pos();
    const bool hasMoved = pos != m_pointer;
    m_pointer = pos;
    // A held mouse button keeps the popup open, so a drag that begins in it may run outside.
    if (hasMoved && !QApplication::mouseButtons() && !isInside(pos))
        close();
}

bool HoverPopups::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::Enter:
    case QEvent::MouseButtonPress:
        // Iterating over the constant list avoids a detach, which would move the elements and
        // spoil the index that open() derives from the address.
        for (const Popup &popup : qAsConst(m_popups)) {
            if (popup.button != watched || !popup.button->isEnabled())
                continue;
            // A press on the button of a visible popup leaves it open and does not count as a
            // press outside.
            if (event->type() == QEvent::Enter || !popup.widget->isVisible())
                open(popup);
            return false;
        }
        if (event->type() == QEvent::MouseButtonPress && m_open >= 0 && watched->isWidgetType()
            && !isInside(static_cast<QMouseEvent *>(event)->globalPos()))
            close();
        break;
    case QEvent::WindowDeactivate:
        if (m_open >= 0 && watched == m_popups.at(m_open).button->window())
            close();
        break;
    default:
        break;
    }
    // The result is false throughout: events are only watched and still reach their targets.
    return false;
}
