#include "common/textid.h"
#include "common/thememessagebox.h"
#include "coursewareContainer/coursewareicons.h"
#include "referencearea.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoBase/kvosettings.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>
#include <LinkEngine/model.h>

#include <QPropertyAnimation>

namespace {

constexpr int MostWindows = 10;
constexpr int CascadeStep = 20;
constexpr int CascadeLength = 3;

} // namespace

// --- New windows

void SharingWidgetMgr::setNewWidgetBasicInfo(SharingWidget *window)
{
    if (m_windows.contains(window))
        return; // some kinds register themselves
    qInfo() << "new window in" << m_classroomRect << "full screen:" << m_fullScreen;
    window->initOpenerUid();
    window->setZIndex(getMaxZIndex() + 1);
    window->setValidArea(m_classroomRect);
    window->setMaximum(m_fullScreen);
    createConnections(window);
    m_windows.insert(window);
    updateTabBar();
    updateRestoreBtn();
}

QPoint SharingWidgetMgr::getWidgetInitPos() const
{
    const int shift = CascadeStep * (qMax(0, m_windows.size() - 1) % CascadeLength);
    return QPoint(48, seatAreaVisible() ? 204 : 98) + QPoint(shift, shift);
}

// In an electronic classroom a window opens where the hand is.
void SharingWidgetMgr::setShowPosition(SharingWidget *window)
{
    if (!isEClassroomMode() || m_fullScreen)
        return;

    QRect geometry = window->geometry();
    const QPoint cursor = QCursor::pos();
    QPoint centre = window->parentWidget() ? window->parentWidget()->mapFromGlobal(cursor) : cursor;
    if (m_classroom) {
        const QRect bounds = m_classroom->boundingRect();
        const auto clamp = [](int value, int half, int start, int length) {
            if (value - half < start)
                return start + half;
            return value + half > start + length ? start + length - half : value;
        };
        centre = {clamp(centre.x(), geometry.width() / 2, bounds.left(), bounds.width()),
            clamp(centre.y(), geometry.height() / 2, bounds.top(), bounds.height())};
    }
    geometry.moveCenter(centre);
    window->setGeometry(geometry);

    const QMargins frame = window->windowMargin() + window->shadowMargin();
    QRect area = window->area();
    area.moveTopLeft(to1280(window->pos() + QPoint(frame.left(), frame.top())));
    if (area != window->area()) {
        window->setArea(area);
        window->sendStatus();
    }
    window->adjustDragWidget();
}

void SharingWidgetMgr::showWidgetOnCreate(SharingWidget *window)
{
    if (m_fullScreen) {
        addWindowTab(window);
        if (isHidden())
            show();
        setTabPosWhenShownMaximized();
        showHideTabbar();
    } else {
        moveSharingWidget(window, false);
        emit showSharingWidget(window, window->zIndex());
        emit sigShowWidget(window->fileId());
    }
    refreshDisplay();
    updateTabBar();
    adjustRestorButtonPosition();
}

bool SharingWidgetMgr::checkCanOpenMore()
{
    const bool isLimited = KvoSettings::instance()
                               ->getBackgroundConfig(QStringLiteral("UseNewPrepareLessonPackage"), true)
                               .toBool()
        || KvoEngine::CoreEngine::instance()
                ->stagedRollout(QStringLiteral("openPrepPackage_HuiDu"), 0)
                .toInt()
            == 1;
    const auto model = Model::getInstance();
    if (!isLimited || !model || model->getCommandClassroomState()->getType() != LimitedClassroom
        || m_windows.size() < MostWindows || model->isAssistantInPreLesson())
        return true;

    ThemeMessageBox<0>::warning(
        this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning), trId("ID_CanNotOpenMore"));
    return false;
}

// --- The classroom area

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
    const QRect room = m_classroomRect.united(QRect(m_classroomRect.x(), 0, 1, 1));
    frame.setSize(frame.size().boundedTo(room.marginsAdded(shadow).size()));
    const int visible = SharingWidget::LeastVisible;
    frame.moveTo(qBound(room.left() - frame.width() + visible, frame.x(), room.right() - visible),
        qBound(room.top() - shadow.top(), frame.y(), room.bottom() - visible));
    return frame;
}

void SharingWidgetMgr::moveSharingWidget(QWidget *widget, bool animated)
{
    auto *window = qobject_cast<SharingWidget *>(widget);
    if (!window || m_fullScreen)
        return;

    const QRect target
        = keptInView(toReal(window->area()).marginsAdded(window->windowMargin() + window->shadowMargin()),
            window->shadowMargin());
    qInfo() << "move" << window->fileId() << "to" << target;
    QPropertyAnimation *animation = window->geometryAnimation();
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
    for (SharingWidget *window : m_windows.windows()) {
        window->onSeatAreaVisibleChanged(seatAreaHeight, visible);
        moveSharingWidget(window, false);
        window->adjustDragWidget();
    }
}
