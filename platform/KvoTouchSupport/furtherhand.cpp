/*
 * Passes the steps of one hand on in the form its target takes: a click for a button, a HandEvent
 * for a board, mouse events for other widgets. tell() reports m_place, so moveTo() has to come
 * before it. rest() parks a board in m_resting, and begin() takes it back and presses there anew,
 * at the place where the hand came down.
 */
#include "furtherhand.h"

#include "handtarget.h"

#include <QAbstractButton>
#include <QApplication>

namespace {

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

} // namespace

FurtherHand::FurtherHand(int id, QWindow *window, const QPoint &place, QWidget *target)
    : m_id(id)
    , m_window(window)
    , m_start(place)
    , m_place(place)
    , m_target(target)
{ }

void FurtherHand::tell(HandEvent::Step step)
{
    if (auto *button = qobject_cast<QAbstractButton *>(m_target)) {
        // Nothing happens to a button before the release, and then only if the hand is still over
        // it: sliding off before lifting clicks nothing.
        if (step == HandEvent::Release && targetAt(m_place) == button)
            QMetaObject::invokeMethod(button, &QAbstractButton::click, Qt::QueuedConnection); // it may ask
    } else if (isBoard(m_target)) {
        HandEvent event(m_id, step, m_place);
        QCoreApplication::sendEvent(m_target, &event);
    } else if (m_target) {
        workAsMouse(step);
    }
}

void FurtherHand::rest()
{
    // A second call must not get in here: board() would be null by then, and m_resting lost.
    if (m_target)
        m_resting = board();
    m_target = nullptr;
}

void FurtherHand::begin()
{
    m_target = m_resting;
    m_resting = nullptr;
    HandEvent event(m_id, HandEvent::Press, m_start);
    QCoreApplication::sendEvent(m_target, &event);
}

void FurtherHand::workAsMouse(HandEvent::Step step)
{
    if (!m_hasPressed) {
        // A press alone sends nothing. The first move or release sends it late, at m_start, so a
        // cancel before that leaves no trace.
        if (step == HandEvent::Press || step == HandEvent::Cancel)
            return; // until it is known who takes the finger
        if (takesFingersItself(m_target)) {
            m_target = nullptr;
            return;
        }
        m_hasPressed = true;
        sendMouse(m_target, QEvent::MouseButtonPress, m_start);
    }
    constexpr QPoint Nowhere(-10000, -10000); // there it is no click
    if (step == HandEvent::Move)
        sendMouse(m_target, QEvent::MouseMove, m_place);
    else
        sendMouse(m_target, QEvent::MouseButtonRelease, step == HandEvent::Cancel ? Nowhere : m_place);
}

bool FurtherHand::hasMoved() const
{
    return isFarFrom(m_start, m_place);
}

QWidget *FurtherHand::board() const
{
    return isBoard(m_target) ? m_target : nullptr;
}
