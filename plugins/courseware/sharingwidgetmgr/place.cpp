/*
 * Converts places between the classroom's pixels and the space 1280 units wide that members share,
 * and puts the windows where their shared area says. When the classroom or its seats change, each
 * window's frame is worked out again from that area, then trimmed and kept in view.
 * m_classroomRect is the state behind all of it, so it has to be current before a window is moved.
 */
#include "referencearea.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <QPropertyAnimation>

// Built anew for each call, so that a changed rectangle or seat area counts at once.
ReferenceArea SharingWidgetMgr::referenceArea() const
{
    return ReferenceArea(m_classroomRect, seatAreaVisible());
}

double SharingWidgetMgr::scaleRatio() const
{
    return referenceArea().scale();
}

QPoint SharingWidgetMgr::to1280(const QPoint &local) const
{
    return referenceArea().toReference(local);
}

QRect SharingWidgetMgr::to1280(const QRect &local) const
{
    return referenceArea().toReference(local);
}

QPoint SharingWidgetMgr::toReal(const QPoint &reference) const
{
    return referenceArea().toLocal(reference);
}

QRect SharingWidgetMgr::toReal(const QRect &reference) const
{
    return referenceArea().toLocal(reference);
}

bool SharingWidgetMgr::seatAreaVisible() const
{
    return m_classroom && m_classroom->isSeatAreaVisible();
}

// Wherever others have put a window, as much of it is in view as when it is dragged out of the classroom. The
// area that all share stays as it is. Behind the seats there is room too: others may have none.
QRect SharingWidgetMgr::keptInView(QRect frame, const QMargins &shadow) const
{
    if (m_classroomRect.isEmpty())
        return frame;
    // The one pixel at y 0 stretches the room up to the parent's top: a classroom from y 100 to
    // 719 gives a room from 0 to 719.
    const QRect room = m_classroomRect.united(QRect(m_classroomRect.x(), 0, 1, 1));
    frame.setSize(frame.size().boundedTo(room.marginsAdded(shadow).size()));
    const int visible = SharingWidget::LeastVisible;
    // Were LeastVisible 50, a frame 400 wide in a room from 0 to 1279 could have x from -350 to
    // 1229. At the top only the shadow may leave the room.
    frame.moveTo(qBound(room.left() - frame.width() + visible, frame.x(), room.right() - visible),
        qBound(room.top() - shadow.top(), frame.y(), room.bottom() - visible));
    return frame;
}

// Of what somebody has put far outside hardly anything shows. It comes back for all when one asks for it.
void SharingWidgetMgr::bringIntoView(SharingWidget *window)
{
    constexpr int Enough = 40;
    const QRect &room = m_classroomRect;
    QRect frame = window->geometry().marginsRemoved(window->shadowMargin());
    const QSize shown = (frame & room).size();
    // Both sides have to reach the limit: a strip of 400 by 30 is still brought back.
    if (!m_authority || getFullScreen() || (shown.width() >= Enough && shown.height() >= Enough))
        return;
    frame.setSize(frame.size().boundedTo(room.size()));
    // QRect::right() is the last pixel inside, hence the 1: a frame 400 wide in a room from 0 to
    // 1279 gets x 880 at most.
    frame.moveTo(qBound(room.left(), frame.x(), room.right() + 1 - frame.width()),
        qBound(room.top(), frame.y(), room.bottom() + 1 - frame.height()));
    window->setExcludeShadowGeometry(frame);
}

void SharingWidgetMgr::moveSharingWidget(QWidget *widget, bool animated)
{
    auto *window = qobject_cast<SharingWidget *>(widget);
    if (!window || getFullScreen())
        return;

    const QMargins shadow = window->shadowMargin();
    // Starts from the shared area and not from the present geometry, so rounding and trimming
    // don't add up over many size changes.
    QRect frame = toReal(window->area()).marginsAdded(window->windowMargin() + shadow);
    // Rather less of the content than bars below the classroom.
    const int below = frame.bottom() - shadow.bottom() - m_classroomRect.bottom();
    // With a growth of 20, a frame ending 30 below loses 20 and one ending 10 below loses 10.
    frame.setHeight(frame.height() - qBound(0, below, qMax(0, window->growthForBars())));
    const QRect target = keptInView(frame, shadow);
    qInfo() << "move" << window->fileId() << "to" << target;
    QPropertyAnimation *animation = window->geometryAnimation();
    // A running animation would overwrite the new geometry with its next step.
    animation->stop();
    if (animated) {
        animation->setStartValue(window->geometry());
        animation->setEndValue(target);
        animation->start();
        return;
    }
    window->setGeometry(target);
    window->adjustDragWidget();
}

void SharingWidgetMgr::onBeforeClassroomSizeChanged()
{
    for (SharingWidget *window : m_windows.windows())
        window->beforeClassroomSizeChanged();
}

void SharingWidgetMgr::onParentSizeChanged(const QRect &classroom)
{
    // Stored first, because toReal and keptInView read it for each window below.
    m_classroomRect = classroom;
    for (SharingWidget *window : m_windows.windows()) {
        window->setValidArea(classroom);
        window->setWidgetMinimumSize();
        moveSharingWidget(window, false);
        window->onClassroomSizeChanged();
    }
    setTabPosWhenShownMaximized();
    emit scaleRatioChanged(scaleRatio());
}

void SharingWidgetMgr::onSeatAreaVisibleChanged(int seatAreaHeight, bool visible)
{
    // The rectangle is the same, but the seats change the reference top and with it the y of each
    // window.
    for (SharingWidget *window : m_windows.windows()) {
        window->onSeatAreaVisibleChanged(seatAreaHeight, visible);
        moveSharingWidget(window, false);
        window->adjustDragWidget();
    }
}
