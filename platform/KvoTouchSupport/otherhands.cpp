#include "otherhands.h"

#include "kvogesture.h"

#include <LessonRoom/decoration.h>

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>
#include <QScreen>
#include <QStyleHints>
#include <QTouchEvent>

namespace {

constexpr int Pen = -1; // fingers count from 0

// Fingers that are as close belong to one hand, or it lies on the board.
bool areOfOneHand(const QPoint &one, const QPoint &other)
{
    const int breadth = QGuiApplication::primaryScreen()->geometry().width() / 10;
    return (one - other).manhattanLength() < breadth;
}

QWidget *targetAt(const QPoint &place)
{
    QWidget *target = QApplication::widgetAt(place);
    while (target && !qobject_cast<QAbstractButton *>(target) && !KvoGesture::takesManyHands(target))
        target = target->parentWidget();
    return target;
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
        m_mouse = isDown ? by : Free;
        m_mousePlace = event.globalPos();
        m_window = window;
        return false;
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
        if (finger.state() == Qt::TouchPointReleased)
            release(finger.id());
        isFirst = false;
    }
}

bool OtherHands::drawApart(const QPoint &one, const QPoint &other)
{
    const auto isOnBoard = [](const QPoint &place) {
        const QWidget *target = targetAt(place);
        return target && KvoGesture::takesManyHands(target);
    };
    return Decoration::isElectronicMode() && !areOfOneHand(one, other) && isOnBoard(one) && isOnBoard(other);
}

// Nobody tells of a release in a window that has gone, or over which a box has opened.
bool OtherHands::isMouseHeld() const
{
    const QWindow *box = QGuiApplication::modalWindow();
    return m_mouse != Free && m_window && m_window->isVisible() && (!box || box == m_window);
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
    m_hands[id] = {place, place, isMeant ? targetAt(place) : nullptr};
    tell(id, HandEvent::Press);
}

void OtherHands::move(int id, const QPoint &place)
{
    const auto hand = m_hands.find(id);
    if (hand == m_hands.end() || hand->second.place == place)
        return;
    hand->second.place = place;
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
    const Hand &hand = m_hands[id];
    if (auto *button = qobject_cast<QAbstractButton *>(hand.target)) {
        if (step == HandEvent::Release && targetAt(hand.place) == button)
            QMetaObject::invokeMethod(button, &QAbstractButton::click, Qt::QueuedConnection); // it may ask
    } else if (hand.target) {
        HandEvent event(id, step, hand.place);
        QCoreApplication::sendEvent(hand.target, &event);
    }
}
