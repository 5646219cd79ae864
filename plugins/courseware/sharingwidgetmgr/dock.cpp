/*
 * Keeps the restore button and its list in step with the open windows and the waiting files, and
 * flies pictures of windows to the button as they are minimised. updateRestoreBtn sets visibility,
 * count and position at once and leaves the icon and the list to a short timer. setUp supplies the
 * classroom and the button; until then, and after either is deleted, the guarded pointers are null
 * and the methods test them. The extension statuses kept here are also handed to the list, which
 * takes a pointer to the map.
 */
#include "dock.h"

#include "common/classtrack.h"
#include "common/windowids.h"
#include "coursewareContainer/coursewarecontainerswidget.h"
#include "coursewareContainer/coursewareicons.h"
#include "flight.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoUtils/buttonrestorecourseware.h>
#include <KvoWidgets/pixanimateview.h>
#include <LinkEngine/model.h>

namespace {

constexpr int ButtonBottomMargin = 38;
constexpr int AllFlightMs = 1000;
constexpr int FlightMs = 700;

} // namespace

Dock::Dock(SharingWidgetMgr *manager, const WindowStack &windows)
    : m_manager(manager)
    , m_windows(windows)
{
    // The icon is refreshed before the list, as slots run in the order of their connection.
    m_refreshTimer.setSingleShot(true);
    m_refreshTimer.setInterval(1);
    connect(&m_refreshTimer, &QTimer::timeout, this, &Dock::updateRestoreIcon);
    connect(&m_refreshTimer, &QTimer::timeout, this, &Dock::refreshCoursewareList);
}

// May be called again with another classroom or button: the list is kept and moved over, and the
// unique connections don't double when the same objects come back.
void Dock::setUp(ClassroomInterface *classroom, ButtonRestoreCourseware *button)
{
    m_classroom = classroom;
    m_restoreButton = button;
    if (m_coursewareList) {
        // Changing the parent also hides a widget, so an open list closes here.
        m_coursewareList->setParent(classroom);
    } else {
        m_coursewareList = new CourseWareContainersWidget(m_manager, classroom);
        connect(m_coursewareList, &CoursewareContainerBaseWidget::needUpdate, m_manager,
            &SharingWidgetMgr::updateRestoreBtn);
        connect(m_coursewareList, &CoursewareContainerBaseWidget::showTips, m_manager,
            [manager = m_manager](const QString &text) { manager->showTips(text, nullptr); });
    }

    button->setPopupWidget(m_coursewareList);
    // Closing the button deletes it. m_restoreButton then becomes null, which is why it is tested
    // before use.
    button->setAttribute(Qt::WA_DeleteOnClose);
    button->setButtonVisible(m_allMinimized && canShowRestoreButton());
    connect(button, &QPushButton::clicked, this, &Dock::onRestoreButtonClicked, Qt::UniqueConnection);

    connect(classroom, &ClassroomInterface::regionBStateChanged, m_manager,
        &SharingWidgetMgr::updateRestoreBtn, Qt::UniqueConnection);
    connect(classroom, &ClassroomInterface::screenshareStateChanged, m_manager,
        &SharingWidgetMgr::updateRestoreBtn, Qt::UniqueConnection);
    connect(classroom, &ClassroomInterface::resized, this, &Dock::adjustRestorButtonPosition,
        Qt::UniqueConnection);
}

void Dock::setAuthority(bool authority)
{
    if (m_restoreButton)
        m_restoreButton->setAuthority(authority);
    // Whoever loses the authority loses the open list, too; the button itself stays.
    if (!authority)
        hideCoursewareList();
}

// --- The button

bool Dock::circleBarInClassroom() const
{
    // Without a classroom this counts as shown. canShowRestoreButton tests the classroom first and
    // so never relies on that.
    return !m_classroom || m_classroom->circleBarShown();
}

bool Dock::canShowRestoreButton() const
{
    return m_classroom && circleBarInClassroom() && m_classroom->regionBVisible()
        && !m_classroom->isScreenSharing();
}

// Two windows and three waiting files make 5. Before setUp there is no list, and the windows alone
// count.
int Dock::coursewareCount() const
{
    return m_windows.size() + (m_coursewareList ? m_coursewareList->laterItems().size() : 0);
}

void Dock::updateRestoreBtn()
{
    if (m_restoreButton && m_classroom) {
        // The waiting files must be brought up to date first, since coursewareCount reads them in
        // the lines below.
        if (m_coursewareList)
            m_coursewareList->updateLaterItems(&m_pendingExtensionStatus);
        const bool isShown = coursewareCount() > 0 && canShowRestoreButton();
        m_restoreButton->setButtonVisible(isShown);
        m_restoreButton->setCoursewareCount(coursewareCount());
        // The list hangs on the button and must not stay open without it.
        if (!isShown)
            hideCoursewareList();
        // Starting a running timer would begin its interval anew, so a steady run of changes could
        // put the refresh off again and again.
        if (coursewareCount() > 0 && !m_refreshTimer.isActive())
            m_refreshTimer.start();
    }
    // Comes after the visibility is set, because a hidden button isn't moved.
    adjustRestorButtonPosition();
}

void Dock::updateRestoreIcon()
{
    if (!m_restoreButton)
        return;

    // With no window open, the first waiting file lends its icon, without a thumbnail. If nothing
    // waits either, the old icon stays.
    if (m_windows.isEmpty()) {
        if (m_coursewareList && !m_coursewareList->laterItems().isEmpty())
            m_restoreButton->setCoursewareIcon(
                getFileSuffixIconPath(m_coursewareList->laterItems().first().fileName), QPixmap());
        return;
    }
    const SharingWidget *shown = m_windows.topmostShown();
    // When no window is shown the last one of the stack stands in; the stack can't be empty here.
    const SharingWidget *window = shown ? shown : m_windows.windows().last();
    m_restoreButton->setCoursewareIcon(window->getTypeIconPath(), window->getThumbnail());
}

void Dock::adjustRestorButtonPosition()
{
    if (m_manager->isEClassroomMode() || !m_classroom || !m_restoreButton
        || !m_restoreButton->isButtonVisible())
        return;

    // Beside the tab bar, when there is one.
    const int x = m_manager->getFullScreen() && !m_windows.allMinimised() ? 26 : 8;
    // The margin is counted from the classroom's lower edge: a height of 800 and a button of 60
    // give y = 800 - 60 - 38 = 702.
    m_restoreButton->moveButton({x, m_classroom->height() - m_restoreButton->height() - ButtonBottomMargin});
}

// A click closes an open list. Otherwise the count decides: from two entries on the list opens, a
// single window is minimised or restored, and a single waiting file is opened.
void Dock::onRestoreButtonClicked()
{
    if (!m_coursewareList)
        return;
    if (m_coursewareList->isVisible()) {
        m_coursewareList->hide();
        return;
    }

    if (coursewareCount() > 1) {
        m_coursewareList->updateItems(m_windows.windows(), &m_pendingExtensionStatus);
        m_coursewareList->show();
        m_restoreButton->onPopupShown();
        m_coursewareList->setFocus();
        m_coursewareList->activateWindow();
    } else if (!m_windows.isEmpty()) {
        SharingWidget *window = m_windows.windows().first();
        // Only minimising can be refused; a window that is already minimised can be restored
        // whatever isMinimizeEnabled says.
        if (!window->getMinimum() && !window->isMinimizeEnabled())
            return;
        window->setMinimum(!window->getMinimum());
        window->activateWindow();
        // Sent after setMinimum, so that the new state is the one the others hear of.
        window->sendSharingExtensionInfo(false);
    } else if (coursewareCount() == 1) {
        m_coursewareList->openLaterItem(m_coursewareList->laterItems().first());
    }
}

// --- The list

void Dock::refreshCoursewareList()
{
    if (!m_coursewareList || !m_coursewareList->isVisible())
        return;
    // With fewer than two entries a click on the button acts directly, so the list has no use.
    if (coursewareCount() < 2) {
        m_coursewareList->hide();
        return;
    }
    m_coursewareList->updateItems(m_windows.windows(), &m_pendingExtensionStatus);
    if (m_restoreButton)
        m_restoreButton->onPopupShown(); // its height may be another, and a new window may cover it
}

void Dock::hideCoursewareList()
{
    if (m_coursewareList && m_coursewareList->isVisible())
        m_coursewareList->hide();
}

// --- All windows together

void Dock::setAllMinimized(bool minimized, bool withoutAnimation, bool animateEach)
{
    // The windows' own minimised states must be set before this call: visibility below follows
    // each window's getMinimum, not the argument.
    m_allMinimized = minimized;
    m_manager->updateRestoreBtn();

    if (!m_manager->getFullScreen()) {
        for (SharingWidget *window : m_windows.windows())
            window->setVisible(!window->getMinimum());
    }
    // animateEach decides about the pictures alone; the focus goes to the button in either case.
    if (minimized && !withoutAnimation && canFlyToButton()) {
        if (animateEach)
            flyAllToButton();
        m_restoreButton->setFocus(Qt::ActiveWindowFocusReason);
    }
    if (m_manager->getFullScreen() && !m_windows.isEmpty()) {
        // In full screen the manager is hidden as a whole, also when minimized is false but every
        // window is minimised. This has to follow the flight, which takes its picture from the
        // manager.
        m_manager->setVisible(!minimized && !m_windows.allMinimised());
        qInfo() << "hide or show:" << m_manager->isVisible();
    }
}

void Dock::flyAllToButton()
{
    const QRect target = flightTarget(QString());
    // In full screen one picture of the whole manager flies instead of one for each window.
    if (m_manager->getFullScreen()) {
        flyPicture(m_manager->parentWidget(), m_manager->grab(), m_manager->geometry(), target, AllFlightMs);
        return;
    }
    for (SharingWidget *window : m_windows.windows()) {
        // The shadow is cut from both the picture and its start, or the picture would be
        // stretched: a 500 x 400 window at (100, 100) with margins of 10 flies as 480 x 380 from
        // (110, 110).
        const QPixmap picture = window->grab(window->rect().marginsRemoved(window->shadowMargin()));
        const QRect start = window->geometry().marginsRemoved(window->shadowMargin());
        flyPicture(m_manager->parentWidget(), picture, start, target, AllFlightMs);
        window->setThumbnail(picture);
    }
}

void Dock::toggleAllSharingWidgets()
{
    if (!m_coursewareList)
        return;
    // A hidden list isn't refreshed by the timer, so it has to be filled before it acts on the
    // windows.
    m_coursewareList->updateItems(m_windows.windows(), &m_pendingExtensionStatus);
    m_coursewareList->toggleAllSharingWidgets();
}

// --- One window

void Dock::clickCoursewareBtn(const QString &fileId)
{
    SharingWidget *window = m_windows.find(fileId);
    if (!window) {
        qWarning() << "clickCoursewareBtn: sharingWidget is null" << fileId;
        return;
    }
    // Tracked before the window comes forward, since the entry tells whether it was minimised at
    // the time of the click.
    trackInClass(QStringLiteral("CoursewareSwitchBtnClick"),
        {{QStringLiteral("next_step"),
             window->getMinimum() ? QStringLiteral("点击课件(已收缩)") : QStringLiteral("点击课件(已展开)")},
            {QStringLiteral("win_num"), m_windows.size()}});
    m_manager->bringForward(window);
}

void Dock::triggeredOnShow(const QString &fileId, bool show)
{
    SharingWidget *window = m_windows.find(fileId);
    if (!window)
        return;
    if (show)
        m_manager->bringForward(window);
    else
        window->onMinimizeTriggered();
}

void Dock::minMirrorWidget()
{
    SharingWidget *window = m_windows.find(WindowIds::Casting);
    if (!window)
        return;
    // The picture has to be taken while the content still shows, hence before minimising.
    window->setThumbnail(window->captureContent());
    window->setMinimum(true);
}

// --- Flights to the button

bool Dock::canFlyToButton() const
{
    // flightTarget uses the classroom and the button without testing them, so this must be true
    // before it is called.
    return m_manager->parentWidget() && m_classroom && m_restoreButton && m_restoreButton->isButtonVisible();
}

// The middle half of the button, so that pictures end inside it.
QRect Dock::flightTarget(const QString &dockItemId) const
{
    const QPoint topLeft = m_classroom->mapFromGlobal(m_restoreButton->dockItemGlobalPos(dockItemId));
    // An 80 x 40 button loses 20 on the left and right and 10 above and below, which leaves a
    // target of 40 x 20.
    const int dx = m_restoreButton->width() / 4;
    const int dy = m_restoreButton->height() / 4;
    return QRect(topLeft, m_restoreButton->size()).adjusted(dx, dy, -dx, -dy);
}

void Dock::minmizeAnimation(SharingWidget *window, bool isLocal)
{
    if (!canFlyToButton())
        return;
    const auto model = Model::getInstance();
    if (model && model->isTabletClass()) {
        tabletMinimizeAnimation(window, isLocal);
        return;
    }

    // Hidden already, a web page would be black.
    const QPixmap picture = window->isVisible() ? window->captureContent() : window->getThumbnail();
    window->setThumbnail(picture);
    QRect start = window->geometry().marginsRemoved(window->shadowMargin());
    // Here the window's geometry is relative to the manager, but the picture flies in the
    // manager's parent. With the manager at (0, 50), a window at (10, 10) starts from (10, 60).
    if (m_manager->getFullScreen())
        start.moveTopLeft(m_manager->mapToParent(start.topLeft()));
    flyPicture(m_manager->parentWidget(), picture, start, flightTarget(window->getDockItemId()), FlightMs);
    m_restoreButton->setCoursewareIcon(window->getTypeIconPath(), window->getThumbnail());
}

void Dock::tabletMinimizeAnimation(SharingWidget *window, bool isLocal)
{
    // Tested again because this method can also be called directly. A minimising that isn't local
    // gets no flight here and leaves the thumbnail as it was.
    if (!isLocal || !canFlyToButton())
        return;

    const QPixmap picture = window->captureContent();
    window->setThumbnail(picture);
    const QRect content = window->getContainerGeometry();
    // This view works with screen positions, unlike flyPicture above, and the picture shrinks to a
    // single pixel at the dock item.
    const QRect start(window->mapToGlobal(content.topLeft()), content.size());
    const QRect end(m_restoreButton->dockItemGlobalPos(window->getDockItemId()), QSize(1, 1));

    auto *view = new PixAnimateView(window->window());
    view->setAnimates({{picture, window, start, QRect(), end, FlightMs}});
    // The view deletes itself after the flight; if the client window goes first, it is deleted as
    // its child.
    connect(view, &PixAnimateView::finished, view, &QObject::deleteLater);
    view->start();
}

// --- Files without a window

void Dock::keepExtensionStatus(const QString &fileId, const QByteArray &status)
{
    // A later status for the same file replaces the earlier one.
    m_pendingExtensionStatus.insert(fileId, status);
}

QByteArray Dock::takeExtensionStatus(const QString &fileId)
{
    // Taking removes the entry, so a status is applied once; a second call gives an empty array.
    return m_pendingExtensionStatus.take(fileId);
}

void Dock::forgetExtensionStatuses()
{
    m_pendingExtensionStatus.clear();
}
