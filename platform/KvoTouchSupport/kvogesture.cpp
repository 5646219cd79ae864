#include "kvogesture.h"

#include "grabbedgestures.h"

#include <QApplication>
#include <QDateTime>
#include <QMouseEvent>
#include <QScrollArea>
#include <QStyleHints>
#include <QTouchEvent>

#include <algorithm>

namespace {

constexpr double ScaleStep = 4; // pixels between two reports, so that whole-pixel sizes keep up

int along(Qt::Orientation orientation, const QPoint &move)
{
    return orientation == Qt::Horizontal ? move.x() : move.y();
}

// Those with these ids that are down. Without ids the first two, which get them.
QVector<QPoint> fingersOf(const QTouchEvent &event, QVector<int> &ids)
{
    QVector<int> found;
    QVector<QPoint> down;
    for (const QTouchEvent::TouchPoint &point : event.touchPoints()) {
        const bool isOne = point.state() != Qt::TouchPointReleased && down.size() < 2
            && (ids.isEmpty() || ids.contains(point.id()));
        if (!isOne)
            continue;
        found.append(point.id());
        down.append(point.screenPos().toPoint());
    }
    if (ids.isEmpty() && found.size() == 2)
        ids = found;
    return down;
}

// Whether a finger that was down before draws or drags already.
bool isAtWork(const QTouchEvent &event)
{
    const QList<QTouchEvent::TouchPoint> &points = event.touchPoints();
    return std::any_of(points.begin(), points.end(), [](const QTouchEvent::TouchPoint &point) {
        return point.state() != Qt::TouchPointPressed
            && (point.screenPos() - point.startScreenPos()).manhattanLength()
            >= qApp->styleHints()->startDragDistance();
    });
}

// Two fingers are about as wide, a palm covers more than twice as much. Not every screen tells it.
bool isPalmAmong(const QTouchEvent &event)
{
    double least = 0, most = 0;
    for (const QTouchEvent::TouchPoint &point : event.touchPoints()) {
        const QSizeF size = point.ellipseDiameters();
        const double width = qMax(size.width(), size.height());
        least = least > 0 ? qMin(least, width) : width;
        most = qMax(most, width);
    }
    return least > 0 && most > 2 * least;
}

// The innermost widget on which both fingers are, and what is between them.
QWidget *touchedBy(const QLineF &fingers)
{
    QWidget *touched = QApplication::widgetAt(fingers.center().toPoint());
    for (const QPointF &finger : {fingers.p1(), fingers.p2()}) {
        const QWidget *below = QApplication::widgetAt(finger.toPoint());
        while (touched && touched != below && !touched->isAncestorOf(below))
            touched = touched->parentWidget();
    }
    return touched;
}

} // namespace

KvoGesture *KvoGesture::instance()
{
    static QPointer<KvoGesture> gesture;
    if (!gesture)
        gesture = new KvoGesture;
    return gesture;
}

KvoGesture::KvoGesture()
    : QObject(qApp)
{
    qApp->installEventFilter(this);
}

void KvoGesture::grab(QWidget *widget, Type type, QWidget *)
{
    instance();
    widget->setProperty(GrabbedTypes, grabbedTypes(widget) | type);
    if (type == FingerScroll)
        grabScroller(widget, true);
}

void KvoGesture::ungrab(QWidget *widget, Type type)
{
    if (type == FingerScroll && (grabbedTypes(widget) & FingerScroll))
        QScroller::ungrabGesture(widget);
    widget->setProperty(GrabbedTypes, grabbedTypes(widget) & ~type);
}

bool KvoGesture::takesManyHands(const QWidget *widget)
{
    return grabbedTypes(widget) & ManyHands;
}

void KvoGesture::grabScroller(QWidget *viewport, bool byTouch)
{
    QScroller::grabGesture(viewport, byTouch ? QScroller::TouchGesture : QScroller::LeftMouseButtonGesture);
}

void KvoGesture::grabScrollAreaScroller(QAbstractScrollArea *area)
{
    grabScroller(area->viewport(), true);
}

bool KvoGesture::eventFilter(QObject *watched, QEvent *event)
{
    // Most events are others, also for objects of other libraries, of which nothing may be asked.
    const QEvent::Type type = event->type();
    const bool isMouse = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick
        || type == QEvent::MouseMove || type == QEvent::MouseButtonRelease;
    const bool isTouch = type == QEvent::TouchBegin || type == QEvent::TouchUpdate || type == QEvent::TouchEnd
        || type == QEvent::TouchCancel;
    const bool isPen
        = type == QEvent::TabletPress || type == QEvent::TabletMove || type == QEvent::TabletRelease;
    if ((isPen || isTouch) && watched->isWindowType())
        m_hands.setMouseFromPen(isPen);
    if (isMouse && event->spontaneous() && m_hands.first().isMenuBesideDrawing(watched))
        return true;
    if ((!isMouse && !isTouch) || !watched->isWindowType() || !event->spontaneous()) // that one is from here
        return false;
    if (isMouse)
        return m_hands.takeMouse(static_cast<QWindow *>(watched), *static_cast<QMouseEvent *>(event));

    const auto &touch = static_cast<QTouchEvent &>(*event);
    const bool isUsed = follow(watched, touch);
    // Once a widget accepts one of the fingers itself, as web pages do, Qt makes no mouse of the others.
    const bool makesMouse = !isUsed && type != QEvent::TouchBegin && m_hands.first().isFingerDown();
    m_hands.takeFingers(touch, m_fingers, m_state > Ignored);
    if (makesMouse) {
        QCoreApplication::sendEvent(watched, event);
        event->ignore();
    }
    return isUsed || makesMouse;
}

// True: the event is part of a gesture, and not for the widget under it.
bool KvoGesture::follow(QObject *window, const QTouchEvent &touch)
{
    const QEvent::Type type = touch.type();
    const QVector<QPoint> down = fingersOf(touch, m_ids);
    if (down.size() < 2) {
        m_ids.clear();
        m_fingers.clear();
        if (m_state != Idle)
            finish();
        if (type == QEvent::TouchEnd || type == QEvent::TouchCancel)
            m_state = Idle;
        return false;
    }

    const QLineF fingers(down.at(0), down.at(1));
    if (m_state == Idle) {
        const FirstHand &first = m_hands.first();
        const bool isPalmDown = first.isResting() || (first.mayBePalm() && isPalmAmong(touch));
        begin(fingers, isAtWork(touch) || first.isPenDown() || isPalmDown);
    } else if (m_state == Undecided && m_hands.first().isPalm()) {
        m_state = Ignored; // a third finger writes beside it
    } else if (m_state == Undecided) {
        decide(fingers);
        if (m_state > Ignored) { // a page that takes fingers itself has to forget these
            QTouchEvent cancel(QEvent::TouchCancel, touch.device(), touch.modifiers());
            QCoreApplication::sendEvent(window, &cancel);
        }
    } else if (m_state != Ignored) {
        update(fingers);
    }

    m_fingers = m_state == Ignored ? QVector<QPoint>() : down;
    // The first finger also works as the mouse. During a gesture it must not draw or drag, but its release
    // has to arrive.
    return m_state > Ignored && !(touch.touchPointStates() & Qt::TouchPointReleased);
}

// At a big board they may be of two people.
void KvoGesture::begin(const QLineF &fingers, bool isOneAtWork)
{
    m_start = fingers;
    const bool areTwo
        = isOneAtWork || SeveralHands::drawApart(fingers.p1().toPoint(), fingers.p2().toPoint());
    m_touched = areTwo ? nullptr : touchedBy(fingers);
    const QWidget *nearest = grabber(m_touched, ~(Press | ManyHands | DrawnTogether));
    m_state = nearest && !(grabbedTypes(nearest) & AllFingers) ? Undecided : Ignored;
}

void KvoGesture::decide(const QLineF &fingers)
{
    const QPoint move = (fingers.center() - m_start.center()).toPoint();
    const double spread = qAbs(fingers.length() - m_start.length());
    // Screens may tell of one finger after the other. Of two that move side by side the first one then seems
    // to move away.
    const bool isOneStill = fingers.p1() == m_start.p1() || fingers.p2() == m_start.p2();
    const int least = qApp->styleHints()->startDragDistance() * (isOneStill ? 3 : 1);
    if (qMax<double>(spread, move.manhattanLength()) < least)
        return;

    m_centre = m_start.center().toPoint();
    m_length = m_start.length();
    if (spread > move.manhattanLength() || !decideMove(move)) {
        m_target = grabber(m_touched, Scale | ScaleContent);
        m_state = m_target ? Scaling : Ignored;
        if (m_target)
            emit scaleAboutToStart(m_target);
    }
    if (m_state > Ignored)
        emit begun();
}

// Moving both fingers the same way: false when nobody wants it.
bool KvoGesture::decideMove(const QPoint &move)
{
    m_orientation = qAbs(move.x()) > qAbs(move.y()) ? Qt::Horizontal : Qt::Vertical;
    const int swipe = m_orientation == Qt::Horizontal ? HorizontalSwipe : VerticalSwipe;
    m_target = grabber(m_touched, swipe | TwoFingerScroll | FingerScroll);
    if (!m_target)
        return false;

    if (grabbedTypes(m_target) & swipe) {
        m_state = Swiping;
        m_centre += move;
        const int distance = along(m_orientation, move);
        emit swipeStart(m_target, m_orientation, distance, distance);
    } else {
        m_state = Scrolling;
        scroll(QScroller::InputPress);
    }
    return true;
}

void KvoGesture::update(const QLineF &fingers)
{
    if (!m_target) {
        m_state = Ignored;
        return;
    }

    const QPoint centre = fingers.center().toPoint();
    const QPoint move = centre - m_centre;
    m_centre = centre;
    if (m_state == Scrolling) {
        scroll(QScroller::InputMove);
    } else if (m_state == Swiping) {
        emit swipeUpdate(m_target, m_orientation, along(m_orientation, centre - m_start.center().toPoint()),
            along(m_orientation, move));
    } else {
        if (!move.isNull())
            emit scalePanned(m_target, move);
        if (qAbs(fingers.length() - m_length) < ScaleStep || m_length <= 0)
            return;
        const double factor = fingers.length() / m_length;
        m_length = fingers.length();
        emit scaleUpdated(m_target, factor, factor);
    }
}

void KvoGesture::finish()
{
    const State ended = m_state;
    m_state = Ignored;
    if (!m_target)
        return;

    if (ended == Scrolling) {
        scroll(QScroller::InputRelease);
    } else if (ended == Swiping) {
        emit swipeFinished(
            m_target, m_orientation, along(m_orientation, m_centre - m_start.center().toPoint()), 0);
    } else if (ended == Scaling) {
        emit scaleEnded(m_target);
    }
}

void KvoGesture::scroll(QScroller::Input input)
{
    QScroller::scroller(m_target)->handleInput(
        input, m_target->mapFromGlobal(m_centre), QDateTime::currentMSecsSinceEpoch());
}
