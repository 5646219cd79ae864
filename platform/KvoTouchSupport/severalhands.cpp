/*
 * Sorts mouse, pen and touch input into hands, so that several people can work at once. One hand
 * works through m_first; further fingers, and a pen that comes while a finger has the mouse, are
 * kept in m_further by id. takeMouse() and takeFingers() both lead into press(), move() and
 * release(), which pass the steps on through tell(). A touch close to another may belong to one
 * palm, so it rests until movement shows which is the tip.
 */
#include "severalhands.h"

#include "grabbedgestures.h"
#include "handtarget.h"
#include "kvogesture.h"
#include "kvotouch.h"

#include <KvoUtils/doubleclicks.h>
#include <LessonRoom/decoration.h>

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>
#include <QSlider>
#include <QTouchEvent>

#include <algorithm>
#include <vector>

namespace {

constexpr int Pen = -1; // fingers count from 0

// The window, or what it shows. A film's slider isn't.
bool isDragged(const QWidget *widget)
{
    // Null gives false, so a hand without a target never counts as dragging.
    return widget && !isBoard(widget) && !qobject_cast<const QAbstractButton *>(widget)
        && !qobject_cast<const QSlider *>(widget);
}

bool isInDrawnPage(const QPoint &globalPos)
{
    return grabber(QApplication::widgetAt(globalPos), KvoGesture::DrawnTogether);
}

bool isDrawnOn(const QPoint &globalPos)
{
    return isBoard(targetAt(globalPos)) || isInDrawnPage(globalPos);
}

bool isInSameWindow(QWidget *touched, const QWidget *board)
{
    const QWidget *window = board ? grabber(touched, KvoGesture::Scale) : nullptr;
    return window && window->isAncestorOf(board);
}

} // namespace

bool SeveralHands::takeMouse(QWindow *window, const QMouseEvent &event)
{
    // A real mouse isn't synthesized either, so it counts as a pen here.
    const bool isPen = m_isMouseFromPen || event.source() == Qt::MouseEventNotSynthesized;
    const bool isDown = event.buttons() != Qt::NoButton;
    const bool isOthers = isPen ? m_first.isFingerDown() : m_first.isPenDown();
    // A pen that began as a further hand stays one until its release, even if the finger that had
    // the mouse has gone meanwhile.
    if (!isOthers && !(isPen && m_further.count(Pen))) {
        const bool isUsed = m_first.work(window, event, isPen);
        // An unused move is still kept from Qt if it would drag a window in which somebody writes.
        return isUsed || (event.type() == QEvent::MouseMove && isDown && isWrittenIn(m_first.pressed()));
    }
    if (!isPen)
        return true; // takeFingers() knows which one

    // A release comes through move() too, so the hand reaches its last place before it ends.
    if (event.type() == QEvent::MouseButtonPress)
        press(Pen, window, event.globalPos(), event.timestamp());
    else
        move(Pen, event.globalPos());
    if (!isDown)
        release(Pen);
    return true;
}

void SeveralHands::takeFingers(const QTouchEvent &event, const QVector<QPoint> &gesture, bool isDecided)
{
    // Until the gesture is decided just its own fingers match, by their exact place; afterwards
    // whatever lies within one hand of them does.
    const auto isInGesture = [&](const QPoint &place) {
        return std::any_of(gesture.begin(), gesture.end(),
            [&](const QPoint &finger) { return isDecided ? areOfOneHand(finger, place) : finger == place; });
    };
    for (auto &[id, hand] : m_further)
        if (isDecided && hand.isResting() && isInGesture(hand.place()))
            hand.stop();
    if (event.type() == QEvent::TouchCancel) // it names none of them
        cancelFingers();
    followPages(event);
    if (event.type() == QEvent::TouchBegin)
        releaseLost(event.window());
    // The first finger of a touch becomes the mouse if no hand has that yet, so it isn't pressed
    // here. Of two fingers in one TouchBegin, the second becomes a further hand.
    bool isFirst = event.type() == QEvent::TouchBegin && !m_first.isDown(); // of all windows
    for (const QTouchEvent::TouchPoint &finger : event.touchPoints()) {
        const QPoint place = finger.screenPos().toPoint();
        if (finger.state() != Qt::TouchPointPressed)
            move(finger.id(), place);
        else if (!isFirst && !isInGesture(place))
            press(finger.id(), event.window(), place, event.timestamp());
        const auto hand = m_further.find(finger.id());
        if (finger.state() == Qt::TouchPointPressed && event.type() != QEvent::TouchBegin
            && hand != m_further.end() && hand->second.target()) // else it is known already
            KvoTouch::instance()->tellPress(event.window(), place, true);
        if (finger.state() == Qt::TouchPointReleased)
            release(finger.id());
        isFirst = false;
    }
}

bool SeveralHands::drawApart(const QPoint &one, const QPoint &other)
{
    return Decoration::isElectronicMode() && !areOfOneHand(one, other) && isDrawnOn(one) && isDrawnOn(other);
}

void SeveralHands::letLinesEnd()
{
    // Meanwhile press() gives new hands no target, so they can't prolong the wait.
    m_box.waitWhile([this] { return isOneDrawing(); });
    m_inPages.clear(); // their release goes to the box
}

// Pages take their fingers themselves.
void SeveralHands::followPages(const QTouchEvent &event)
{
    if (event.type() == QEvent::TouchBegin || event.type() == QEvent::TouchCancel)
        m_inPages.clear();
    for (const QTouchEvent::TouchPoint &finger : event.touchPoints()) {
        // A finger is entered at its press and stays until its release, wherever it slides in
        // between.
        if (finger.state() == Qt::TouchPointReleased)
            m_inPages.erase(finger.id());
        else if (finger.state() == Qt::TouchPointPressed && isInDrawnPage(finger.screenPos().toPoint()))
            m_inPages.insert(finger.id());
    }
}

// The system has taken them all away. What they have written stays.
void SeveralHands::cancelFingers()
{
    for (auto hand = m_further.begin(); hand != m_further.end();) {
        // A touch cancel says nothing about the pen, so that goes on.
        if (hand->first == Pen) {
            ++hand;
            continue;
        }
        tell(hand->second, hand->second.board() ? HandEvent::Release : HandEvent::Cancel);
        hand = m_further.erase(hand);
    }
}

void SeveralHands::press(int id, QWindow *window, const QPoint &place, ulong time)
{
    bool isAlone = id == Pen || !m_first.isAt(place);
    // A pen is always meant: it counts as alone, and a first hand beside it that may be a palm
    // gives way.
    if (id == Pen && m_first.isAt(place) && m_first.mayBePalm())
        m_first.stop();
    for (auto &[otherId, other] : m_further) {
        if (!areOfOneHand(place, other.place()))
            continue;
        isAlone = id == Pen;
        // Two touches of one hand that haven't moved may both be palm: the earlier is cancelled
        // and rests like the new one. One that has moved already goes on.
        if (!other.hasMoved()) {
            tell(other, HandEvent::Cancel);
            other.rest();
        }
    }
    QWidget *target = m_box.isWaiting() ? nullptr : targetAt(place); // else the box would be asked for twice
    // Elsewhere one person sits at the screen: a further finger may write, if a palm has come before it, but
    // presses nothing.
    if (id != Pen && !Decoration::isElectronicMode() && !isBoard(target))
        target = nullptr;
    if (target && isAlone && !isBoard(target))
        m_writer.pressBeside(place);
    // notePress() comes first because it must record each press, also one that gets no target. It
    // is true for a quick second press at the same spot that meets another widget, such as a
    // button that has just appeared there.
    if (notePress(place, time) || isWrittenIn(target))
        target = nullptr;
    FurtherHand &hand = m_further.insert_or_assign(id, FurtherHand(id, window, place, target)).first->second;
    if (isAlone)
        tell(hand, HandEvent::Press);
    else
        hand.rest();
}

void SeveralHands::move(int id, const QPoint &place)
{
    const auto found = m_further.find(id);
    // Unknown ids are normal, as the finger that works as the mouse isn't in m_further. Touch
    // events also list fingers that stand still; those are dropped here.
    if (found == m_further.end() || found->second.place() == place)
        return;
    FurtherHand &hand = found->second;
    hand.moveTo(place);
    if (hand.wantsToBegin())
        beginBesidePalm(hand);
    // The place is kept up to date, but a window in which somebody writes isn't told to follow.
    if (!isWrittenIn(hand.target()))
        tell(hand, HandEvent::Move);
}

// Of all that one hand has on the board the tip moves first: the rest is its palm, which may have come
// before.
void SeveralHands::beginBesidePalm(FurtherHand &hand)
{
    std::vector<FurtherHand *> palm;
    // Beside the first hand this can be the tip only if that one may be a palm. Any other touch of
    // the same hand that still has a target rules it out too. If fingers 1 and 2 rest without
    // targets and 3 moves, 1 and 2 are stopped and 3 begins.
    bool isTip = !m_first.isAt(hand.place()) || m_first.mayBePalm();
    for (auto &[id, other] : m_further) {
        if (&other == &hand || !areOfOneHand(hand.place(), other.place()))
            continue;
        palm.push_back(&other);
        isTip &= !other.target();
    }
    if (!isTip) {
        hand.stop();
        return;
    }
    if (m_first.isAt(hand.place()))
        m_first.stop();
    for (FurtherHand *part : palm)
        part->stop();
    hand.begin();
}

void SeveralHands::release(int id)
{
    const auto hand = m_further.find(id);
    if (hand == m_further.end())
        return;
    tell(hand->second, HandEvent::Release);
    // Erasing by id does nothing if the entry has gone during tell(), whereas the iterator would
    // be stale.
    m_further.erase(id);
}

// Nobody has told of their release. A window's first finger has no others beside it, but other windows may
// have, and so has a pen.
void SeveralHands::releaseLost(const QWindow *begun)
{
    for (auto next = m_further.begin(); next != m_further.end();) {
        // Steps on before release() erases the entry, which leaves the other iterators of a map
        // valid.
        const auto &[id, hand] = *next++;
        if (!hearsOfReleases(hand.window()) || (id != Pen && hand.window() == begun))
            release(id);
    }
}

void SeveralHands::tell(FurtherHand &hand, HandEvent::Step step)
{
    // Read before the hand hears of the step, which may change it. A press alone isn't noted as
    // writing yet.
    const bool draws = hand.board();
    const QPoint place = hand.place();
    hand.tell(step);
    if (draws && step != HandEvent::Press)
        m_writer.writeAt(place);
}

bool SeveralHands::isOneDrawing() const
{
    // Fingers in pages count separately, as they needn't have an entry in m_further.
    return m_first.board() || !m_inPages.empty()
        || std::any_of(
            m_further.begin(), m_further.end(), [](const auto &hand) { return hand.second.board(); });
}

// No window slides away while somebody writes in it.
bool SeveralHands::isWrittenIn(QWidget *dragged) const
{
    // If one person drags a window by its frame while another writes on a board inside it, this is
    // true and the window stays.
    return isDragged(dragged)
        && (isInSameWindow(dragged, m_first.board())
            || std::any_of(m_further.begin(), m_further.end(),
                [dragged](const auto &hand) { return isInSameWindow(dragged, hand.second.board()); }));
}
