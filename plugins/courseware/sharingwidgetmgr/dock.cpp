#include "common/classtrack.h"
#include "common/windowids.h"
#include "coursewareContainer/coursewarecontainerswidget.h"
#include "coursewareContainer/coursewareicons.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoUtils/buttonrestorecourseware.h>

namespace {

constexpr int RefreshDelayMs = 500; // after a waiting file was opened
constexpr int ButtonBottomMargin = 38;

} // namespace

void SharingWidgetMgr::createBtnRestoreShareWidget(
    ClassroomInterface *classroom, ButtonRestoreCourseware *button)
{
    m_classroom = classroom;
    m_restoreButton = button;
    if (m_coursewareListWidget) {
        m_coursewareListWidget->setParent(classroom);
    } else {
        m_coursewareListWidget = new CourseWareContainersWidget(this, classroom);
        connect(m_coursewareListWidget, &CoursewareContainerBaseWidget::needUpdate, this,
            &SharingWidgetMgr::updateRestoreBtn);
        connect(m_coursewareListWidget, &CoursewareContainerBaseWidget::showTips, this,
            [this](const QString &text) { showTips(text, nullptr); });
    }

    button->setPopupWidget(m_coursewareListWidget);
    button->setAttribute(Qt::WA_DeleteOnClose);
    button->setButtonVisible(m_allMinimized && canShowRestoreButton());
    connect(
        button, &QPushButton::clicked, this, &SharingWidgetMgr::onRestoreButtonClicked, Qt::UniqueConnection);

    connect(classroom, &ClassroomInterface::regionBStateChanged, this, &SharingWidgetMgr::updateRestoreBtn,
        Qt::UniqueConnection);
    connect(classroom, &ClassroomInterface::screenshareStateChanged, this,
        &SharingWidgetMgr::updateRestoreBtn, Qt::UniqueConnection);
    connect(classroom, &ClassroomInterface::resized, this, &SharingWidgetMgr::adjustRestorButtonPosition,
        Qt::UniqueConnection);
}

// --- The button

bool SharingWidgetMgr::circleBarInClassroom() const
{
    return !m_classroom || m_classroom->isCircleBarShown();
}

bool SharingWidgetMgr::canShowRestoreButton() const
{
    return m_classroom && circleBarInClassroom() && m_classroom->isRegionBVisible()
        && !m_classroom->isScreenSharing();
}

int SharingWidgetMgr::coursewareCount() const
{
    return m_windows.size() + (m_coursewareListWidget ? m_coursewareListWidget->laterItems().size() : 0);
}

void SharingWidgetMgr::updateRestoreBtn()
{
    if (m_restoreButton && m_classroom) {
        if (m_coursewareListWidget)
            m_coursewareListWidget->updateLaterItems(&m_pendingExtensionStatus);
        const bool isShown = coursewareCount() > 0 && canShowRestoreButton();
        m_restoreButton->setButtonVisible(isShown);
        m_restoreButton->setCoursewareCount(coursewareCount());
        if (!isShown)
            hideCoursewareList();
        if (coursewareCount() > 0 && !m_dockTimer.isActive())
            m_dockTimer.start();
    }
    adjustRestorButtonPosition();
    updateToTracker();
}

void SharingWidgetMgr::updateRestoreIcon()
{
    if (!m_restoreButton)
        return;

    if (m_windows.isEmpty()) {
        if (m_coursewareListWidget && !m_coursewareListWidget->laterItems().isEmpty())
            m_restoreButton->setCoursewareIcon(
                getFileSuffixIconPath(m_coursewareListWidget->laterItems().first().fileName), QPixmap());
        return;
    }
    const SharingWidget *shown = m_windows.topmostShown();
    const SharingWidget *window = shown ? shown : m_windows.windows().last();
    m_restoreButton->setCoursewareIcon(
        getWidgetTypeIconPath(window->getWidgetType(), window->filename(), window->fileId()),
        window->getThumbnail());
}

void SharingWidgetMgr::adjustRestorButtonPosition()
{
    if (isEClassroomMode() || !m_classroom || !m_restoreButton || !m_restoreButton->isButtonVisible())
        return;

    // Beside the tab bar, when there is one.
    const int x = m_fullScreen && !isAllSharingWidgetMin() ? 26 : 8;
    m_restoreButton->moveButton({x, m_classroom->height() - m_restoreButton->height() - ButtonBottomMargin});
}

void SharingWidgetMgr::onRestoreButtonClicked()
{
    if (!m_coursewareListWidget)
        return;
    if (m_coursewareListWidget->isVisible()) {
        m_coursewareListWidget->hide();
        return;
    }

    if (coursewareCount() > 1) {
        m_coursewareListWidget->updateItems(m_windows.windows(), &m_pendingExtensionStatus);
        m_coursewareListWidget->show();
        m_restoreButton->onPopupShown();
        m_coursewareListWidget->setFocus();
        m_coursewareListWidget->activateWindow();
    } else if (!m_windows.isEmpty()) {
        SharingWidget *window = m_windows.windows().first();
        window->setMinimum(!window->getMinimum());
        window->activateWindow();
        window->sendSharingExtensionInfo(false);
    } else if (coursewareCount() == 1) {
        const coursewareItemInfo item = m_coursewareListWidget->laterItems().first();
        m_coursewareListWidget->openLaterItem(item);
        QTimer::singleShot(RefreshDelayMs, this, &SharingWidgetMgr::updateRestoreBtn);
    }
}

// --- The list

void SharingWidgetMgr::refreshCoursewareList()
{
    if (!m_coursewareListWidget || !m_coursewareListWidget->isVisible())
        return;
    if (coursewareCount() < 2) {
        m_coursewareListWidget->hide();
        return;
    }
    m_coursewareListWidget->updateItems(m_windows.windows(), &m_pendingExtensionStatus);
    if (m_restoreButton)
        m_restoreButton->onPopupShown(); // its height may be another, and a new window may cover it
}

void SharingWidgetMgr::hideCoursewareList()
{
    if (m_coursewareListWidget && m_coursewareListWidget->isVisible())
        m_coursewareListWidget->hide();
}

// --- One window, from the client's dock

void SharingWidgetMgr::bringForward(SharingWidget *window)
{
    if (!m_fullScreen) {
        window->setMinimum(false);
        window->onActivateWidget();
    } else if (!window->isVisible() || currentWidget() != window) {
        window->setMinimum(false);
        window->onActivateWidget();
        emit window->activateWidget(window);
    }
    window->sendSharingExtensionInfo(false);
    bringIntoView(window);
}

void SharingWidgetMgr::clickCoursewareBtn(const QString &fileId)
{
    SharingWidget *window = getSharingWidget(fileId);
    if (!window) {
        qWarning() << "clickCoursewareBtn: sharingWidget is null" << fileId;
        return;
    }
    track(window->getMinimum() ? QStringLiteral("点击课件(已收缩)") : QStringLiteral("点击课件(已展开)"));
    bringForward(window);
}

void SharingWidgetMgr::triggeredOnShow(QString fileId, bool show)
{
    SharingWidget *window = getSharingWidget(fileId);
    if (!window)
        return;
    if (show)
        bringForward(window);
    else
        window->onMinimizeTriggered();
}

void SharingWidgetMgr::minMirrorWidget()
{
    SharingWidget *window = getSharingWidget(WindowIds::Casting);
    if (!window)
        return;
    window->setThumbnail(window->captureContent());
    window->setMinimum(true);
}

void SharingWidgetMgr::track(const QString &nextStep)
{
    trackInClass(QStringLiteral("CoursewareSwitchBtnClick"),
        {{QStringLiteral("next_step"), nextStep}, {QStringLiteral("win_num"), m_windows.size()}});
}
