#include "dragandresize.h"

#include "common/gesturegeometry.h"
#include "sharingwidget.h"

#include <KvoTouchSupport/kvogesture.h>
#include <KvoWidgets/resizehandler.h>

#include <QMouseEvent>
#include <QPropertyAnimation>

namespace {

// Pixels that the frame reaches into the window from the shadow.
constexpr QMargins GripWidth(1, 1, 1, 1);

} // namespace

DragAndResize::DragAndResize(SharingWidget *window)
    : QObject(window)
    , m_window(window)
    , m_resizeHandler(new ResizeHandler(this))
{
    m_resizeHandler->setTargetWidget(m_window, m_window->shadowMargin() + GripWidth);
    m_window->installEventFilter(this); // sees a press first: a window in flight has to arrive before it
    connect(m_resizeHandler, &ResizeHandler::resolutionChanged, this,
        [this](QRect newRect, QRect oldRect) { finishResize(newRect, oldRect, false); });
    if (!m_window->isExpansionScreen())
        initScaleGesture();
}

void DragAndResize::setValidArea(const QRect &area)
{
    m_resizeHandler->setAllowedRect(area);
}

void DragAndResize::updateResizeEnabled()
{
    m_resizeHandler->setEnabled(
        m_window->getAuthority() && m_window->isResizable() && m_window->canOperationWidget());
}

bool DragAndResize::isOnFrame(const QPoint &pos) const
{
    const QRect window = m_window->rect();
    return window.contains(pos) && !window.marginsRemoved(m_window->shadowMargin() + GripWidth).contains(pos);
}

bool DragAndResize::mayMove() const
{
    return !m_window->isExpansionScreen() && m_window->getAuthority() && !m_surroundings->getFullScreen()
        && m_window->canOperationWidget();
}

// Still on its way to where another member has put it, the window would leave the hand again, or stay for the
// class where the hand has caught it.
void DragAndResize::arrive()
{
    if (m_window->geometryAnimation()->state() == QAbstractAnimation::Running)
        m_surroundings->moveSharingWidget(m_window, false);
}

void DragAndResize::begin()
{
    m_startGeometry = m_window->geometry();
    m_hasMoved = false;
}

// --- Dragging

bool DragAndResize::eventFilter(QObject *, QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
        onPressed(*static_cast<QMouseEvent *>(event));
        break;
    case QEvent::MouseMove:
        onMoved(*static_cast<QMouseEvent *>(event));
        break;
    case QEvent::MouseButtonRelease:
        if (static_cast<QMouseEvent *>(event)->button() == Qt::LeftButton) {
            finishDrag();
            m_moveState = Idle;
        }
        break;
    case QEvent::Leave:
        finishDrag();
        break;
    case QEvent::Hide:
        if (m_moveState != Idle)
            abandon(); // the release goes elsewhere
        break;
    default:
        break;
    }
    return false;
}

void DragAndResize::onPressed(const QMouseEvent &event)
{
    if (!mayMove())
        return;
    arrive();
    if (event.button() != Qt::LeftButton)
        return;
    begin();
    if (isOnFrame(event.pos())) {
        m_moveState = PressedOnFrame;
    } else {
        m_resizeHandler->setEnabled(false);
        m_pressPos = event.pos();
        m_moveState = Dragging;
    }
}

void DragAndResize::onMoved(const QMouseEvent &event)
{
    if (m_moveState == Idle || !(event.buttons() & Qt::LeftButton) || !mayMove())
        return;
    const QPoint cursor = m_window->mapToParent(event.pos());
    take();
    if (m_moveState != Dragging)
        return;
    emit m_window->isMoving(event.modifiers() & Qt::ShiftModifier);
    dragTo(cursor);
}

// Another member's move may have come meanwhile: who moves the window last decides.
void DragAndResize::take()
{
    arrive();
    m_hasMoved = true;
}

void DragAndResize::dragTo(const QPoint &cursor)
{
    const QRect valid = m_window->validArea().adjusted(0, -m_window->shadowMargin().top(), 0, 0);
    const QPoint held(qBound(valid.left(), cursor.x(), valid.right()),
        qBound(valid.top() + m_pressPos.y(), cursor.y(), valid.bottom()));
    const QPoint corner = held - m_pressPos;
    const int visible = SharingWidget::LeastVisible;
    m_window->move(qBound(valid.left() - m_window->width() + visible, corner.x(), valid.right() - visible),
        qBound(valid.top(), corner.y(), valid.bottom() - visible));
}

void DragAndResize::finishDrag()
{
    if (m_moveState != Dragging)
        return;
    if (m_hasMoved)
        m_window->onMoveFinished();
    else
        stopMove();
}

void DragAndResize::finishResize(const QRect &newRect, const QRect &oldRect, bool isGesture)
{
    if (!m_hasMoved)
        return;
    m_window->onResolutionChanged(newRect, oldRect);
    emit m_window->ResolutionChanged(isGesture);
}

void DragAndResize::stopMove()
{
    m_moveState = Idle;
    updateResizeEnabled();
}

void DragAndResize::abandon()
{
    stopMove();
    m_scaleStartGeometry = QRect();
    m_surroundings->moveSharingWidget(m_window, false);
}

// --- Two fingers

void DragAndResize::initScaleGesture()
{
    KvoGesture::grab(m_window, KvoGesture::Scale);
    const KvoGesture *gesture = KvoGesture::instance();
    connect(gesture, &KvoGesture::begun, this, [this] {
        if (m_moveState != Idle) // two fingers swipe or zoom in the window
            abandon();
    });
    connect(gesture, &KvoGesture::scaleAboutToStart, this, [this](QObject *target) {
        if (target == m_window)
            onScaleAboutToStart();
    });
    connect(gesture, &KvoGesture::scalePanned, this, [this](QObject *target, const QPoint &delta) {
        if (target == m_window)
            onScalePanned(delta);
    });
    connect(gesture, &KvoGesture::scaleUpdated, this, [this](QObject *target, double scaleH, double scaleV) {
        if (target == m_window)
            onScaleUpdated(scaleH, scaleV);
    });
    connect(gesture, &KvoGesture::scaleEnded, this, [this](QObject *target) {
        if (target == m_window)
            onScaleEnded();
    });
}

void DragAndResize::onScaleAboutToStart()
{
    const bool mayScale = mayMove();
    if (mayScale && m_moveState == Idle) { // else two fingers go on with what the first one has begun
        arrive();
        begin();
    }
    m_resizeHandler->setEnabled(false); // it forgets the edge that the first finger holds
    stopMove();
    m_scaleStartGeometry = mayScale ? m_startGeometry : QRect();
}

bool DragAndResize::isScaling() const
{
    return !m_scaleStartGeometry.isNull() && !m_surroundings->getFullScreen();
}

QRect DragAndResize::getValidScaleArea() const
{
    return m_window->validArea().marginsAdded(m_window->shadowMargin()) | m_scaleStartGeometry;
}

void DragAndResize::onScalePanned(const QPoint &delta)
{
    if (!isScaling())
        return;
    take();
    m_window->setGeometry(panned(m_window->geometry(), delta, getValidScaleArea()));
}

void DragAndResize::onScaleUpdated(double scaleH, double scaleV)
{
    if (!isScaling())
        return;
    take();
    m_window->setGeometry(
        scaled(m_window->geometry(), scaleH, scaleV, m_window->minimumSize(), getValidScaleArea()));
}

void DragAndResize::onScaleEnded()
{
    if (!isScaling() || m_window->geometry() == m_scaleStartGeometry)
        return;
    finishResize(m_window->geometry(), m_scaleStartGeometry, true);
}
