/*
 * Watches the whole application through an event filter and turns presses, keys and pen buttons
 * into signals for one courseware window, m_active. updateCoursewareWidget() supplies the windows,
 * and a press or a new topmost one moves m_active, through setActive(). Keys pass m_typing first,
 * which may hold them back; then turnedFrom() finds the courseware for the window that got them,
 * and onKey() decides whether they turn pages. Presses, wheel, closing and pen buttons end the
 * writing that m_typing follows.
 */
#include "skizzepentracker.h"

#include <KvoTouchSupport/kvotouch.h>

#include <QAbstractItemView>
#include <QApplication>
#include <QMouseEvent>
#include <QWindow>

#include <algorithm>

namespace {

bool turnsPages(int key)
{
    switch (key) {
    case Qt::Key_Left:
    case Qt::Key_Right:
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
    case Qt::Key_Home:
    case Qt::Key_End:
    case Qt::Key_Space:
        return true;
    default:
        return false;
    }
}

// Wider than its name: digits, punctuation and the space count too, whereas arrows have no text
// and Return gives a control character.
bool isLetter(const QKeyEvent &event)
{
    return !event.text().isEmpty() && event.text().at(0).isPrint();
}

// Texts, and lists beside the courseware.
bool isForFocusWidget(const QWidget *courseware)
{
    QWidget *focus = QApplication::focusWidget();
    return textWithKeys(focus)
        || (qobject_cast<const QAbstractItemView *>(focus) && !courseware->isAncestorOf(focus));
}

// Itself, or what it lies on. The classroom's tools leave them where they are.
bool takesKeys(const QWidget *pressed)
{
    // Tests the click bit, so that StrongFocus counts and pure TabFocus doesn't. The climb ends at
    // the window at the latest; arriving there means that nothing below would take the focus.
    while (!pressed->isWindow() && !(pressed->focusPolicy() & Qt::ClickFocus))
        pressed = pressed->parentWidget();
    return !pressed->isWindow();
}

} // namespace

SkizzePenTracker *SkizzePenTracker::instance()
{
    static SkizzePenTracker tracker;
    return &tracker;
}

SkizzePenTracker::SkizzePenTracker()
    : m_typing([this](const QWidget *widget) { return windowAround(widget); })
{
    // Needs the application object, so the first instance() must come after its creation.
    qApp->installEventFilter(this);
    connect(&m_typing, &TypingGuard::waitsForPress, this, &SkizzePenTracker::waitsForPress);
    connect(KvoTouch::instance(), &KvoTouch::mousePressed, this, [this](QWindow *, const QPoint &place) {
        m_pressed = QApplication::widgetAt(place);
        m_typing.onPressed(m_pressed);
    });
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *before, const QWidget *) {
        // Only while followOthers() is in force: then the focus left without the user's doing.
        if (m_isByOthers && before)
            m_typing.onKeysTaken(before);
    });
}

void SkizzePenTracker::updateCoursewareWidget(const QList<QWidget *> &windows)
{
    const QWidget *topBefore = topmost();
    m_windows.clear();
    m_windows.reserve(windows.size());
    for (QWidget *window : windows)
        m_windows.append(window);

    // A press on a lower window survives an update that leaves the top alone. With A active in [A,
    // B], another [A, B] keeps A, [A, B, C] activates C, and [B] activates B because A is gone.
    if (topmost() != topBefore || (m_active && !windows.contains(m_active))) {
        if (m_isByOthers)
            m_typing.onCovered();
        setActive(topmost());
    }
}

QWidget *SkizzePenTracker::windowAround(const QWidget *widget) const
{
    // Entries turn null when a window dies before the next update. The comparison is needed since
    // a widget is not its own ancestor.
    const auto found = std::find_if(m_windows.begin(), m_windows.end(), [widget](const auto &window) {
        return window && (window == widget || window->isAncestorOf(widget));
    });
    return found == m_windows.end() ? nullptr : found->data();
}

bool SkizzePenTracker::isTurnedTo(QWidget *text) const
{
    const bool isPressed = m_pressed && textWithKeys(text)
        && (m_pressed == text || text->isAncestorOf(m_pressed)
            || m_pressed->focusProxy() == text); // as in web pages
    return isPressed || isWritingIn(text);
}

QWidget *SkizzePenTracker::coverOf(QWidget *text) const
{
    const QWidget *window = textWithKeys(text) ? windowAround(text) : nullptr;
    if (!window)
        return nullptr;
    const QPoint caret = text->inputMethodQuery(Qt::ImCursorRectangle).toRect().center();
    // A caret scrolled out of view is pulled to the nearest edge: y = 900 in a text 300 high is
    // looked up at 299.
    const QPoint place(qBound(0, caret.x(), text->width() - 1), qBound(0, caret.y(), text->height() - 1));
    QWidget *shown = windowAround(QApplication::widgetAt(text->mapToGlobal(place)));
    // Null as well when something other than a courseware window lies there.
    return shown == window ? nullptr : shown;
}

void SkizzePenTracker::setActive(QWidget *window)
{
    if (m_active == window)
        return;

    // Receivers may destroy windows or change the active one. So the old window is held weakly,
    // the new one is set before any signal, and m_active is read afresh for the second.
    const QPointer<QWidget> before = m_active;
    m_active = window;
    if (before)
        emit penDeactivedOn(before);
    if (m_active)
        emit penActivedOn(m_active);
}

void SkizzePenTracker::pressPenButton(Button button, bool twice)
{
    m_typing.end();
    switch (button) {
    case PageUp:
        if (m_active)
            emit twice ? coursewarePageUpDblClicked(m_active) : coursewarePageUpClicked(m_active);
        break;
    case PageDown:
        if (m_active)
            emit twice ? coursewarePageDownDblClicked(m_active) : coursewarePageDownClicked(m_active);
        break;
    case NextCourseware:
        emit nextCoursewareRequest();
        // Takes the top as it is after the receivers have run, even if the list is the same: after
        // a press on the board this makes a window active again.
        setActive(topmost());
        break;
    case MinRestore:
        emit minRestoreToggled();
        break;
    }
}

// Looks at what the window system delivers, before Qt hands it from widget to widget: so each event counts
// once.
bool SkizzePenTracker::eventFilter(QObject *watched, QEvent *event)
{
    // Other events also go to objects of the browser, of which a sanitizer doesn't know the type.
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
    const bool isPress = event->type() == QEvent::MouseButtonPress;
    const bool isWheel = event->type() == QEvent::Wheel; // ends a text on a board
    const bool isClose = event->type() == QEvent::Close; // by the desktop, as the user wants
    // True only for a QWindow, which the casts below rely on; the same event on its way through
    // the widgets is passed over.
    if ((!isKey && !isPress && !isWheel && !isClose) || !watched->isWindowType())
        return false;

    if (isKey) {
        auto *key = static_cast<QKeyEvent *>(event);
        // Asked before holdsBack() sees this key, because the pause in question is the one before
        // it.
        const bool hadPaused = m_typing.hasPaused();
        if (m_typing.holdsBack(*key, watched))
            return true;
        // Presses only, or each letter would be reported a second time on release.
        if (hadPaused && isLetter(*key) && event->type() == QEvent::KeyPress) {
            QWidget *text = QApplication::focusWidget();
            if (QWidget *cover = coverOf(text))
                emit writesBehind(cover, windowAround(text));
        }
        return onKey(key, turnedFrom(static_cast<QWindow *>(watched)));
    }
    m_typing.end();
    if (isPress && !m_windows.isEmpty())
        onPressed(static_cast<QMouseEvent *>(event)->globalPos());
    return false;
}

void SkizzePenTracker::onPressed(const QPoint &globalPos)
{
    QWidget *pressed = QApplication::widgetAt(globalPos);
    // The extended screen's window is reported but doesn't become m_active by this.
    if (m_extended && m_extended->isAncestorOf(pressed))
        emit turnedTo(m_extended);
    if (!pressed || !topmost() || pressed->window() != topmost()->window())
        return; // in a menu or another window: the user comes back

    QWidget *window = windowAround(pressed);
    // Three outcomes: inside a window activates it, a tool that takes no keys changes nothing, and
    // anything else beside the windows, such as the board, sets the active one to null.
    if (!window && !takesKeys(pressed))
        return;
    setActive(window);
    emit turnedTo(m_active);
    if (m_active)
        emit coursewarePressed(m_active);
}

// The courseware whose pages the keys of a window turn. Files outside a class have windows of their own, and
// turn their pages themselves.
QWidget *SkizzePenTracker::turnedFrom(const QWindow *window) const
{
    while (window->transientParent()) // the notes of a deck
        window = window->transientParent();
    // The active one comes first, in case both share a native window.
    for (QWidget *courseware : {m_active.data(), m_extended.data()}) {
        if (courseware && courseware->window()->windowHandle() == window)
            return courseware;
    }
    return nullptr;
}

bool SkizzePenTracker::onKey(QKeyEvent *event, QWidget *courseware)
{
    const bool isBusy = QApplication::activePopupWidget() || QApplication::activeModalWidget();
    if (!courseware || isBusy || isForFocusWidget(courseware))
        return false;
    if (!turnsPages(event->key())) {
        if (isLetter(*event))
            m_typing.onLetterInVain();
        return false;
    }
    // After letters that no text took, a space is more likely part of the typing than a wish for
    // the next page.
    if (event->key() == Qt::Key_Space && m_typing.typesInVain()) {
        emit waitsForTool(courseware);
        return false;
    }

    // Key events arrive accepted, so the flag is cleared to see whether a receiver sets it.
    // Afterwards it is restored: if nobody wanted the key, it goes on to Qt as it came.
    event->ignore();
    if (event->type() == QEvent::KeyPress)
        emit coursewareWatchedKeyPressed(courseware, event);
    else
        emit coursewareWatchedKeyReleased(courseware, event);
    const bool isDone = event->isAccepted();
    event->accept();
    return isDone;
}
