/*
 * Opens a popup from the events of its button and closes it by two routes: a press elsewhere,
 * reported by KvoTouch, and a timer that compares pointer positions while a popup is open. m_open
 * is the index of the open popup, or -1, and the timer runs only while it is set.
 */
#include "toolpopups.h"

#include <KvoTouchSupport/kvotouch.h>

#include <QApplication>
#include <QCursor>
#include <QEvent>
#include <QToolTip>
#include <QWidget>
#include <QWindow>

namespace {

constexpr int CheckMs = 100;

bool holds(const QWidget *widget, const QPoint &globalPos, int reach)
{
    return widget && widget->isVisible()
        && widget->rect().adjusted(-reach, -reach, reach, reach).contains(widget->mapFromGlobal(globalPos));
}

} // namespace

ToolPopups::ToolPopups(QObject *parent)
    : QObject(parent)
{
    m_check.setInterval(CheckMs);
    connect(&m_check, &QTimer::timeout, this, &ToolPopups::followPointer);
    connect(KvoTouch::instance(), &KvoTouch::mousePressed, this, [this](QWindow *, const QPoint &globalPos) {
        if (m_open >= 0 && !isInside(globalPos))
            close();
    });
}

void ToolPopups::add(const Popup &popup)
{
    popup.button->installEventFilter(this);
    m_popups.append(popup);
}

void ToolPopups::open(int index)
{
    if (index == m_open)
        return;
    // Closes the previous popup first, so its closed() signal comes before the next one shows.
    close();
    m_open = index;
    QWidget *popup = m_popups.at(index).widget;
    popup->move(m_popups.at(index).place());
    popup->show();
    popup->raise();
    // The starting point for followPointer(): a pointer that rests where it was closes nothing.
    m_pointer = QCursor::pos();
    m_check.start();
}

void ToolPopups::close()
{
    if (m_open < 0)
        return;
    // A copy, with m_open reset before anything is hidden or emitted, so that a slot of closed()
    // may call close() again without effect.
    const Popup popup = m_popups.at(m_open);
    m_open = -1;
    m_check.stop();
    if (popup.companion)
        popup.companion->hide();
    popup.widget->hide();
    emit closed(popup.widget);
}

bool ToolPopups::isInside(const QPoint &globalPos) const
{
    // Needs an open popup, since m_open is used as an index unchecked.
    const Popup &popup = m_popups.at(m_open);
    return holds(popup.button, globalPos, 0) || holds(popup.widget, globalPos, popup.reach)
        || holds(popup.companion, globalPos, popup.reach);
}

// A finger may leave the pointer where it was.
void ToolPopups::followPointer()
{
    const QPoint pos = QCursor::pos();
    const bool hasMoved = pos != m_pointer;
    m_pointer = pos;
    // While a mouse button is held, a drag that began in the popup may leave it without closing
    // it.
    if (hasMoved && !QApplication::mouseButtons() && !isInside(pos))
        close();
}

bool ToolPopups::eventFilter(QObject *watched, QEvent *event)
{
    const bool opens = event->type() == QEvent::Enter || event->type() == QEvent::MouseButtonPress;
    if (!opens && event->type() != QEvent::ToolTip)
        return false;
    const auto popup = std::find_if(
        m_popups.cbegin(), m_popups.cend(), [watched](const Popup &each) { return each.button == watched; });
    if (popup == m_popups.cend() || !popup->button->isEnabled())
        return false;
    if (opens) {
        open(int(popup - m_popups.cbegin()));
        // The button still gets the event, for its own hover and press.
        return false;
    }
    // With its popup closed, the button shows its tooltip in the usual way.
    if (!popup->widget->isVisible())
        return false;
    // Below it: at the edge of the screen it would lie on it.
    QToolTip::showText(
        popup->widget->mapToGlobal(popup->widget->rect().bottomLeft()), popup->button->toolTip());
    return true;
}
