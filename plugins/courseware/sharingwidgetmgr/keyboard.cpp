/*
 * Settles which widget has the keys after windows have changed. Events only start a timer of zero
 * length, so a burst of them leads to one settle() from the event loop. That leaves the keys where
 * isKept() accepts their place; otherwise it gives them to the window in front and remembers the
 * receiver in m_given, by which isKept() tells a text that was merely given the keys from one that
 * the user chose.
 */
#include "keyboard.h"

#include "sharingwidget/sharingwidget.h"
#include "windowstack.h"

#include <KvoTouchSupport/kvotouch.h>
#include <KvoUtils/skizzepentracker.h>

#include <QAbstractButton>
#include <QApplication>
#include <QEvent>
#include <QWindow>

namespace {

const SharingWidget *windowAround(const QWidget *widget)
{
    // Ends at a SharingWidget or at null, and the static cast below is right for both.
    while (widget && !qobject_cast<const SharingWidget *>(widget))
        widget = widget->parentWidget();
    return static_cast<const SharingWidget *>(widget);
}

bool isButton(const QWidget *widget)
{
    return qobject_cast<const QAbstractButton *>(widget);
}

} // namespace

Keyboard::Keyboard(const WindowStack &windows, const WindowStack &awaited)
    : m_windows(windows)
    , m_awaited(awaited)
{
    m_settling.setSingleShot(true);
    m_settling.setInterval(0);
    connect(&m_settling, &QTimer::timeout, this, &Keyboard::settle);
    connect(qApp, &QApplication::focusChanged, this, [this](const QWidget *, const QWidget *now) {
        // After a press on a button its user types on in the window. By Tab one gets there to use it by a
        // key.
        const bool isPressed = isButton(now) && QGuiApplication::mouseButtons() != Qt::NoButton;
        if (now && (now->isWindow() || isPressed))
            settleSoon();
    });
    connect(KvoTouch::instance(), &KvoTouch::mousePressed, this, [this](QWindow *, const QPoint &place) {
        const QWidget *window = windowAround(m_given); // also on its bar
        if (window && window->rect().contains(window->mapFromGlobal(place)))
            m_given.clear();
    });
}

void Keyboard::watch(QWidget *window)
{
    window->installEventFilter(this);
}

void Keyboard::takeFrom(QWidget *widget)
{
    QWidget *client = widget->window();
    // A widget that is a window of its own has no client around it that could take the keys.
    if (client != widget && widget->isAncestorOf(client->focusWidget()))
        client->setFocus();
}

void Keyboard::giveToFront()
{
    SkizzePenTracker::instance()->endWriting();
    // Takes the keys out of a text first, which settle() might otherwise leave in place.
    if (const SharingWidget *front = m_windows.topmostShown())
        front->window()->setFocus();
    settleSoon();
}

bool Keyboard::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::Hide:
        takeFrom(static_cast<QWidget *>(watched));
        Q_FALLTHROUGH();
    case QEvent::Show:
    case QEvent::ZOrderChange:
        settleSoon();
        break;
    default:
        break;
    }
    return false;
}

void Keyboard::settle()
{
    SharingWidget *front = m_windows.frontHere();
    if (!front || !m_awaited.isEmpty())
        return;
    QWidget *focused = front->window()->focusWidget();
    const auto *button = qobject_cast<const QAbstractButton *>(focused);
    if (button && button->isDown()) { // a button that loses the keys forgets that it is being pressed
        // The decision is put off until the release. The unique connection keeps repeated calls
        // from adding up.
        connect(button, &QAbstractButton::released, this, &Keyboard::settleSoon, Qt::UniqueConnection);
        return;
    }
    if (isKept(focused, front))
        return;
    QWidget *last = front->focusWidget();
    const bool isUsable = last && last->isVisible() && !isButton(last);
    (isUsable ? last : front)->setFocus();
    // Read back instead of taken from the line above, since a focus proxy may have passed the keys
    // on.
    m_given = front->window()->focusWidget();
}

bool Keyboard::isKept(QWidget *focused, const SharingWidget *front) const
{
    if (!focused || !focused->isVisible())
        return false;
    // A page passes the keys on to the browser's own widget once that is there.
    const bool isGiven = m_given && (focused == m_given || focused == m_given->focusProxy());
    // A text that was only given the keys, and in which the pen isn't writing, counts like any
    // other widget below: it keeps them in the front window but not in one behind.
    if (textWithKeys(focused) && (!isGiven || SkizzePenTracker::instance()->isWritingIn(focused)))
        return true;
    const SharingWidget *window = windowAround(focused);
    return window ? window == front && !isButton(focused) : focused->focusPolicy() != Qt::NoFocus;
}
