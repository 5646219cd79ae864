/*
 * Turns keys, swipes and wheel steps into page turns and scrolling. Keys come through the event
 * filter that takeKeys installs, swipes through the shared KvoGesture object. Both set m_quietTurn
 * while they turn a page, so that turnPage doesn't report them as a click on a page button. Which
 * gestures the viewport grabs depends on m_boardMode and on whether the scroll area is enabled, so
 * updateScrollerGrab has to run after either changes.
 */
#include "pdfformbase.h"

#include "pdf/pdfsidepanel.h"

#include <KvoTouchSupport/kvogesture.h>

#include <QCoreApplication>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QScrollArea>
#include <QScrollBar>
#include <QScroller>
#include <QWheelEvent>

void PdfFormBase::setUpGestures()
{
    QWidget *viewport = m_parts.scrollArea->viewport();
    // A Qt scroll area grabs the pan gesture for its viewport by itself; it would compete with the
    // gestures grabbed in updateScrollerGrab.
    viewport->ungrabGesture(Qt::PanGesture);
    connect(KvoGesture::instance(), &KvoGesture::swipeStart, this,
        [this, viewport](QObject *target, Qt::Orientation orientation, int distance) {
            // The gesture object is shared, so swipes over other widgets arrive here too and are
            // dropped.
            if (target == viewport && orientation == Qt::Horizontal)
                turnBySwipe(distance);
        });
    connect(QScroller::scroller(viewport), &QScroller::stateChanged, this, [this](QScroller::State state) {
        if (state == QScroller::Dragging)
            emit trackOperator(m_boardMode == 0 ? "点击滚动" : "双指滚动");
    });
}

void PdfFormBase::takeKeys()
{
    m_parts.scrollArea->installEventFilter(this);
}

bool PdfFormBase::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != m_parts.scrollArea || event->type() != QEvent::KeyPress)
        return StyledWidget::eventFilter(watched, event);
    // Starting from ignored lets the accepted flag serve as the answer of onWatchedKeysPressed.
    // The Up key comes back accepted and stops here; Ctrl+C comes back ignored and goes on to the
    // scroll area.
    event->ignore();
    onWatchedKeysPressed(static_cast<QKeyEvent *>(event));
    const bool isDone = event->isAccepted();
    event->accept(); // as the scroll area expects it
    return isDone;
}

void PdfFormBase::onPrevPageClicked()
{
    if (m_currentPage > 0)
        turnPage(m_currentPage - 1, "上一页");
}

void PdfFormBase::onNextPageClicked()
{
    // With 10 pages, index 9 is the last to stay put; with none, the limit is -1 and nothing
    // turns.
    if (m_currentPage < m_pageCount - 1)
        turnPage(m_currentPage + 1, "下一页");
}

void PdfFormBase::turnPage(int page, const QString &operation)
{
    setCurrentPage(page, true);
    if (!m_quietTurn)
        emit trackOperator(operation);
}

void PdfFormBase::onHomeClicked()
{
    setCurrentPage(0, true);
}

void PdfFormBase::onEndClicked()
{
    setCurrentPage(m_pageCount - 1, true);
}

// Accepts the keys it knows, or the focused scroll area would take them for its own as well.
void PdfFormBase::onWatchedKeysPressed(QKeyEvent *event)
{
    const bool neededByBoard = m_boardMode == 3 || (m_board && m_board->keyBlockCount() > 0);
    // Returns with the event still ignored, so the key goes on to the scroll area as if there were
    // no filter.
    if (!m_parts.scrollArea->isEnabled() || neededByBoard || m_sidePanel->isInUse())
        return;
    event->accept();
    // Has to stand before the test for modifiers, which would turn Shift away.
    if (event->modifiers() == Qt::ShiftModifier && event->key() == Qt::Key_Space)
        return onPrevPageClicked();
    // Keys of the numeric pad carry KeypadModifier and count as plain ones; Ctrl+Home, for
    // instance, is left to others.
    if (event->modifiers() & ~Qt::KeypadModifier)
        return event->ignore();

    // Put back on whichever return ends the switch.
    const QScopedValueRollback<bool> quiet(m_quietTurn, true);
    switch (event->key()) {
    case Qt::Key_Home:
        return onHomeClicked();
    case Qt::Key_End:
        return onEndClicked();
    case Qt::Key_Left:
    case Qt::Key_PageUp:
        return onPrevPageClicked();
    case Qt::Key_Right:
    case Qt::Key_PageDown:
    case Qt::Key_Space:
        return onNextPageClicked();
    case Qt::Key_Up:
        return scrollBar()->triggerAction(QAbstractSlider::SliderSingleStepSub);
    case Qt::Key_Down:
        return scrollBar()->triggerAction(QAbstractSlider::SliderSingleStepAdd);
    default:
        event->ignore();
    }
}

void PdfFormBase::turnBySwipe(int distance)
{
    // The click below runs its slot before it returns, so the flag still holds when turnPage looks
    // at it. The swipe is then reported under its own name.
    const QScopedValueRollback<bool> quiet(m_quietTurn, true);
    if (distance < 0)
        clickNext();
    else
        clickPrevious();
    emit trackOperator("双指翻页");
}

void PdfFormBase::fakeScrollUp()
{
    // 120 is one notch of a common mouse wheel in Qt's units; a positive angle scrolls up.
    sendWheelStep(120);
}

void PdfFormBase::fakeScrollDown()
{
    sendWheelStep(-120);
}

void PdfFormBase::sendWheelStep(int angle)
{
    QWidget *viewport = m_parts.scrollArea->viewport();
    const QPoint centre = viewport->rect().center();
    QWheelEvent event(centre, viewport->mapToGlobal(centre), QPoint(), QPoint(0, angle), Qt::NoButton,
        Qt::NoModifier, Qt::ScrollEnd, false);
    QCoreApplication::sendEvent(viewport, &event);
}

void PdfFormBase::onGestureVerticalScrolled(int delta)
{
    // The content follows the finger: a delta of 30 takes the bar from 200 to 170. The bar itself
    // keeps the value within its range.
    if (m_parts.scrollArea->isEnabled())
        scrollBar()->setValue(scrollBar()->value() - delta);
}

void PdfFormBase::setBoardMode(int mode)
{
    m_boardMode = mode;
    updateScrollerGrab();
}

// With a tool in hand one finger draws and two scroll.
void PdfFormBase::updateScrollerGrab()
{
    QWidget *viewport = m_parts.scrollArea->viewport();
    const auto grabIf = [viewport](bool wanted, KvoGesture::Type type) {
        if (wanted)
            KvoGesture::grab(viewport, type);
        else
            KvoGesture::ungrab(viewport, type);
    };
    const bool enabled = m_parts.scrollArea->isEnabled();
    if (m_board && m_boardMode == 0)
        KvoGesture::ungrab(m_board->viewport(), KvoGesture::Press);
    // The two scroll gestures exclude each other: enabled in mode 0, one finger scrolls; in
    // another mode, two do. When the area is disabled, all three gestures are released.
    grabIf(enabled && m_boardMode == 0, KvoGesture::FingerScroll);
    grabIf(enabled && m_boardMode != 0, KvoGesture::TwoFingerScroll);
    grabIf(enabled, KvoGesture::HorizontalSwipe);
}
