#include "otherhands.h"

#include "grabbedgestures.h"
#include "kvogesture.h"
#include "kvotouch.h"

#include <LessonRoom/decoration.h>

#include <QAbstractButton>
#include <QApplication>
#include <QEventLoop>
#include <QMouseEvent>
#include <QScopedValueRollback>
#include <QScreen>
#include <QSlider>
#include <QStyleHints>
#include <QTimer>
#include <QTouchEvent>

#include <algorithm>

namespace {

constexpr int LongestLine = 5000; // ms, for which a box waits
constexpr int Pen = -1; // fingers count from 0
constexpr int Reach = 500; // ms: sooner nobody has left his line and pressed something beside it

// Fingers that are as close belong to one hand, or it lies on the board.
bool areOfOneHand(const QPoint &one, const QPoint &other)
{
    const int breadth = QGuiApplication::primaryScreen()->geometry().width() / 10;
    return (one - other).manhattanLength() < breadth;
}

// The button or the board there, else whatever it is.
QWidget *targetAt(const QPoint &place)
{
    QWidget *const touched = QApplication::widgetAt(place);
    QWidget *target = touched;
    while (target && !qobject_cast<QAbstractButton *>(target) && !KvoGesture::takesManyHands(target))
        target = target->parentWidget();
    return target ? target : touched;
}

bool isBoard(const QWidget *widget)
{
    return widget && KvoGesture::takesManyHands(widget);
}

// The window, or what it shows. A film's slider isn't.
bool isDragged(const QWidget *widget)
{
    return widget && !isBoard(widget) && !qobject_cast<const QAbstractButton *>(widget)
        && !qobject_cast<const QSlider *>(widget);
}

bool isInSameWindow(QWidget *touched, const QWidget *board)
{
    const QWidget *window = board ? grabber(touched, KvoGesture::Scale) : nullptr;
    return window && window->isAncestorOf(board);
}

// As web pages do. Qt has asked it when the first of them came.
bool takesFingersItself(const QWidget *widget)
{
    const auto takesFingers = [](const QWidget *asked) {
        return asked->testAttribute(Qt::WA_AcceptTouchEvents)
            && asked->testAttribute(Qt::WA_WState_AcceptedTouchBeginEvent);
    };
    while (widget && !takesFingers(widget))
        widget = widget->parentWidget();
    return widget;
}

void takeFocus(QWidget *pressed)
{
    while (pressed && !(pressed->focusPolicy() & Qt::ClickFocus))
        pressed = pressed->parentWidget();
    if (pressed)
        pressed->setFocus(Qt::MouseFocusReason);
}

// Later: it may ask its user something. And a window that is dragged has followed the last step by then.
void sendMouse(QWidget *target, QEvent::Type type, const QPoint &place)
{
    const auto send = [=] {
        if (type == QEvent::MouseButtonPress)
            takeFocus(target);
        QMouseEvent event(type, target->mapFromGlobal(place), target->window()->mapFromGlobal(place), place,
            type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
            type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier,
            Qt::MouseEventSynthesizedByQt);
        QCoreApplication::sendEvent(target, &event);
    };
    QMetaObject::invokeMethod(target, send, Qt::QueuedConnection);
}

} // namespace

HandEvent::HandEvent(int hand, Step step, const QPoint &place)
    : QEvent(eventType())
    , hand(hand)
    , step(step)
    , place(place)
{ }

QEvent::Type HandEvent::eventType()
{
    static const int type = registerEventType();
    return Type(type);
}

bool OtherHands::takeMouse(QWindow *window, const QMouseEvent &event)
{
    const Mouse by = event.source() == Qt::MouseEventNotSynthesized ? OfPen : OfFinger;
    const bool isDown = event.buttons() != Qt::NoButton;
    const bool isOthers = m_mouse != by && isMouseHeld();
    if (!isOthers && !(by == OfPen && m_hands.count(Pen))) {
        const bool isUsed = draw(event);
        m_mouse = isDown ? by : Free;
        m_mousePlace = event.globalPos();
        m_window = window;
        return isUsed || (event.type() == QEvent::MouseMove && isDown && isWrittenIn(m_pressed));
    }
    if (by == OfFinger)
        return true; // takeFingers() knows which one

    if (event.type() == QEvent::MouseButtonPress)
        press(Pen, event.globalPos());
    else
        move(Pen, event.globalPos());
    if (!isDown)
        release(Pen);
    return true;
}

// Somebody else may have opened a menu, which gets all that Qt's mouse does from then on. True: Qt needn't
// know.
bool OtherHands::draw(const QMouseEvent &event)
{
    const QWidget *menu = QApplication::activePopupWidget();
    const QPoint place = event.globalPos();
    const bool isPress = event.type() == QEvent::MouseButtonPress;
    if (isPress) {
        m_pressed = targetAt(place);
        m_beginsBesideMenu = menu && goesOnWriting(place);
        const bool draws = isBoard(m_pressed) && (!menu || m_beginsBesideMenu);
        m_drawnOn = draws ? QApplication::widgetAt(place) : nullptr;
        if (!draws)
            workBeside(place);
    } else if (event.type() == QEvent::MouseMove && event.buttons() == Qt::NoButton) {
        m_drawnOn = nullptr;
        return menu && goesOnWriting(place); // it would close its submenus, as if he had left it
    }
    if (!m_drawnOn)
        return false;
    if (!isPress)
        writeAt(place);
    if (m_beginsBesideMenu || (menu && !isPress))
        sendMouse(m_drawnOn, event.type(), place);
    return m_beginsBesideMenu;
}

void OtherHands::writeAt(const QPoint &place)
{
    m_writtenAt = place;
    m_sinceWriting.start();
}

void OtherHands::workBeside(const QPoint &place)
{
    const bool isAnother = Decoration::isElectronicMode() && m_sinceWriting.isValid()
        && m_sinceWriting.elapsed() < Reach && !areOfOneHand(place, m_writtenAt);
    m_besideAt = isAnother ? std::optional(place) : std::nullopt;
}

bool OtherHands::goesOnWriting(const QPoint &place) const
{
    return m_besideAt && isBoard(targetAt(place))
        && (place - m_writtenAt).manhattanLength() < (place - *m_besideAt).manhattanLength();
}

bool OtherHands::isMenuBesideDrawing(const QObject *object) const
{
    return m_drawnOn && object == QApplication::activePopupWidget();
}

void OtherHands::takeFingers(const QTouchEvent &event, bool inGesture)
{
    bool isFirst = event.type() == QEvent::TouchBegin && !isMouseHeld(); // of all windows
    while (isFirst && m_mouse == Free && !m_hands.empty())
        release(m_hands.begin()->first); // its window closed under it
    for (const QTouchEvent::TouchPoint &finger : event.touchPoints()) {
        const QPoint place = finger.screenPos().toPoint();
        if (finger.state() != Qt::TouchPointPressed)
            move(finger.id(), place);
        else if (!isFirst && !inGesture)
            press(finger.id(), place);
        const auto hand = m_hands.find(finger.id());
        if (finger.state() == Qt::TouchPointPressed && event.type() != QEvent::TouchBegin
            && hand != m_hands.end() && hand->second.target) // else it is known already
            KvoTouch::instance()->tellPress(event.window(), place, true);
        if (finger.state() == Qt::TouchPointReleased)
            release(finger.id());
        isFirst = false;
    }
}

bool OtherHands::drawApart(const QPoint &one, const QPoint &other)
{
    return Decoration::isElectronicMode() && !areOfOneHand(one, other) && isBoard(targetAt(one))
        && isBoard(targetAt(other));
}

// Nobody tells of a release in a window that has gone, or over which a box has opened.
bool OtherHands::isMouseHeld() const
{
    const QWindow *box = QGuiApplication::modalWindow();
    return m_mouse != Free && m_window && m_window->isVisible() && (!box || box == m_window);
}

bool OtherHands::isOneDrawing() const
{
    return (isMouseHeld() && m_drawnOn) || std::any_of(m_hands.begin(), m_hands.end(), [](const auto &hand) {
        return isBoard(hand.second.target);
    });
}

void OtherHands::letLinesEnd()
{
    if (m_areLinesEnding || !isOneDrawing())
        return;
    const QScopedValueRollback<bool> ending(m_areLinesEnding, true);
    QEventLoop loop;
    QTimer check;
    QObject::connect(&check, &QTimer::timeout, &loop, [this, &loop] {
        if (!isOneDrawing())
            loop.quit();
    });
    check.start(10);
    QTimer::singleShot(LongestLine, &loop, &QEventLoop::quit);
    loop.exec();
}

void OtherHands::press(int id, const QPoint &place)
{
    // Elsewhere one user sits at the screen, and what comes beside his pen is his palm.
    bool isMeant = id == Pen
        || (Decoration::isElectronicMode() && (m_mouse == Free || !areOfOneHand(place, m_mousePlace)));
    for (auto &[otherId, other] : m_hands) {
        if (id == Pen || !areOfOneHand(place, other.place))
            continue;
        isMeant = false;
        if ((other.place - other.start).manhattanLength() < qApp->styleHints()->startDragDistance()) {
            tell(otherId, HandEvent::Cancel);
            other.target = nullptr;
        }
    }
    QWidget *target = isMeant && !m_areLinesEnding ? targetAt(place) : nullptr; // else he asks for it twice
    if (target && !isBoard(target))
        workBeside(place);
    m_hands[id] = {place, place, isWrittenIn(target) ? nullptr : target};
    tell(id, HandEvent::Press);
}

// No window slides away below who writes in it.
bool OtherHands::isWrittenIn(QWidget *dragged) const
{
    if (!isDragged(dragged))
        return false;
    const auto writes = [dragged](const auto &hand) {
        return isBoard(hand.second.target) && isInSameWindow(dragged, hand.second.target);
    };
    return (isMouseHeld() && isInSameWindow(dragged, m_drawnOn))
        || std::any_of(m_hands.begin(), m_hands.end(), writes);
}

void OtherHands::move(int id, const QPoint &place)
{
    const auto hand = m_hands.find(id);
    if (hand == m_hands.end() || hand->second.place == place)
        return;
    hand->second.place = place;
    if (!isWrittenIn(hand->second.target))
        tell(id, HandEvent::Move);
}

void OtherHands::release(int id)
{
    if (!m_hands.count(id))
        return;
    tell(id, HandEvent::Release);
    m_hands.erase(id);
}

void OtherHands::tell(int id, HandEvent::Step step)
{
    Hand &hand = m_hands[id];
    if (auto *button = qobject_cast<QAbstractButton *>(hand.target)) {
        if (step == HandEvent::Release && targetAt(hand.place) == button)
            QMetaObject::invokeMethod(button, &QAbstractButton::click, Qt::QueuedConnection); // it may ask
    } else if (isBoard(hand.target)) {
        HandEvent event(id, step, hand.place);
        QCoreApplication::sendEvent(hand.target, &event);
        if (step != HandEvent::Press)
            writeAt(hand.place);
    } else if (hand.target) {
        workAsMouse(hand, step);
    }
}

void OtherHands::workAsMouse(Hand &hand, HandEvent::Step step)
{
    if (!hand.hasPressed) {
        if (step == HandEvent::Press || step == HandEvent::Cancel)
            return; // until it is known who takes the finger
        if (takesFingersItself(hand.target)) {
            hand.target = nullptr;
            return;
        }
        hand.hasPressed = true;
        sendMouse(hand.target, QEvent::MouseButtonPress, hand.start);
    }
    constexpr QPoint Nowhere(-10000, -10000); // there it is no click
    if (step == HandEvent::Move)
        sendMouse(hand.target, QEvent::MouseMove, hand.place);
    else
        sendMouse(hand.target, QEvent::MouseButtonRelease, step == HandEvent::Cancel ? Nowhere : hand.place);
}
