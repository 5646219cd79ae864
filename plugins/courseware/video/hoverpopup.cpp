/*
 * Opens a popup beside its button and closes it again, with the button's checked state following
 * along. Enter and Leave events arrive through the event filter, clicks through toggle(), and a
 * repeating timer and the touch notices catch a pointer that has gone elsewhere. These ways share
 * the timer, which runs from open() to close(), and m_openedByHover, which lets the click after a
 * hover leave the popup open.
 */
#include "hoverpopup.h"

#include "common/covers.h"
#include "common/cutout.h"

#include <KvoTouchSupport/kvogesture.h>
#include <KvoTouchSupport/kvotouch.h>

#include <QAbstractButton>
#include <QCursor>
#include <QEvent>
#include <QScreen>
#include <QWindow>

namespace {

constexpr int CheckMs = 1000;

} // namespace

HoverPopup::HoverPopup(QAbstractButton *button, QWidget *popup, const QPoint &offset, QWidget *window)
    : QObject(button)
    , m_button(button)
    , m_popup(popup)
    , m_offset(offset)
    , m_window(window)
{
    popup->hide();
    window->installEventFilter(this);
    m_hideTimer.setInterval(CheckMs);
    connect(&m_hideTimer, &QTimer::timeout, this, [this] {
        const QPoint pointer = QCursor::pos(); // may have followed the finger of who writes beside it
        if (!isUnder(pointer) && !KvoGesture::instance()->goesOnWriting(pointer))
            close();
    });
    connect(KvoTouch::instance(), &KvoTouch::turnedAway, this, [this](QWindow *, const QPoint &globalPos) {
        if (!isUnder(globalPos))
            close();
    });
}

void HoverPopup::openOnHover()
{
    m_button->installEventFilter(this);
    m_popup->installEventFilter(this);
}

void HoverPopup::open()
{
    if (!m_popup || !m_button->isEnabled() || m_popup->isVisible())
        return;
    QRect place(m_button->mapToGlobal(m_offset), m_popup->size());
    const QRect screen = m_button->screen()->availableGeometry();
    // QRect::right() is the last column inside, hence the + 1: on a screen from 0 to 1919 a popup
    // 64 wide gets at most 1856 and ends exactly at 1919.
    place.moveLeft(qBound(screen.left(), place.left(), screen.right() - place.width() + 1));
    place.moveTop(qMax(screen.top(), place.top())); // its button stays free below it
    m_popup->move(place.topLeft());
    cutOut(m_popup);
    m_popup->show();
    m_button->setChecked(true);
    m_hideTimer.start();
}

void HoverPopup::openByHover()
{
    // A popup opened by a click stays as it is, so that a later hover doesn't set the flag and
    // swallow the next click.
    if (!m_popup || m_popup->isVisible())
        return;
    open();
    m_openedByHover = true;
}

void HoverPopup::leave()
{
    if (m_popup && !covers(m_popup, QCursor::pos()))
        close();
}

void HoverPopup::close()
{
    m_hideTimer.stop();
    m_openedByHover = false;
    if (m_popup)
        m_popup->hide();
    m_button->setChecked(false); // also when the popup has closed itself
}

// On a closed popup a click opens. After a hover the first click only clears the flag, and the
// second goes through leave() and closes.
void HoverPopup::toggle()
{
    if (!m_popup || !m_popup->isVisible())
        open();
    else if (!m_openedByHover)
        leave();
    m_openedByHover = false;
    m_button->setChecked(m_popup && m_popup->isVisible()); // the click has switched it
}

void HoverPopup::stayAWhile()
{
    // Starting a running timer begins its interval anew. The test keeps a closed popup's timer
    // from being started.
    if (m_hideTimer.isActive())
        m_hideTimer.start();
}

bool HoverPopup::isUnder(const QPoint &globalPos) const
{
    return covers(m_button, globalPos) || (m_popup && covers(m_popup, globalPos));
}

bool HoverPopup::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::Enter:
        if (watched != m_window)
            openByHover();
        break;
    case QEvent::Leave:
        if (watched != m_window)
            leave();
        break;
    case QEvent::Move:
    case QEvent::Resize:
    case QEvent::Hide:
        if (watched == m_window)
            close();
        break;
    default:
        break;
    }
    return false;
}
