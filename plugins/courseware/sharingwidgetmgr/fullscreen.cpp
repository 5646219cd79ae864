#include "flight.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoUtils/buttonrestorecourseware.h>
#include <KvoWidgets/pixanimateview.h>
#include <LinkEngine/model.h>

#include <QPropertyAnimation>

namespace {

constexpr int AllFlightMs = 1000;
constexpr int FlightMs = 700;

} // namespace

void SharingWidgetMgr::setAllFullScreen(bool fullScreen)
{
    setFullScreen(fullScreen, true);
    if (fullScreen)
        emit maximizeSharingWidget();
}

void SharingWidgetMgr::setFullScreen(bool fullScreen, bool send)
{
    m_fullScreen = fullScreen;
    if (fullScreen) {
        onMaximizeWidget();
        updateTabBar();
    } else {
        onUnmaximizeWidget();
    }

    if (send) {
        sendWidgetsGlobalInfo();
        // These keep more than their area in step with the layout.
        for (SharingWidget *window : m_windows.windows()) {
            const auto type = window->getWidgetType();
            if (type == SharingWidget::ImageShare || type == SharingWidget::HomeworkImageEditor)
                window->sendStatus();
        }
    }
    adjustRestorButtonPosition();
    emit sigFullScreenChanged(fullScreen);
}

void SharingWidgetMgr::onMaximizeWidget()
{
    if (m_windows.isEmpty())
        return;

    for (SharingWidget *window : m_windows.windows()) {
        window->stopMoveStateForce();
        window->geometryAnimation()->stop();
        if (!window->getMinimum()) {
            window->setMaximum(true);
            addWindowTab(window);
        }
    }
    showHideTabbar();
    if (SharingWidget *top = m_windows.topmostShown()) {
        setCurrentPage(top);
        setTabPosWhenShownMaximized();
        updateTabBar();
    }
    emit maximizeSharingWidget();
}

void SharingWidgetMgr::onUnmaximizeWidget()
{
    if (m_windows.isEmpty())
        return;

    clear();
    for (SharingWidget *window : m_windows.windows()) {
        emit showSharingWidget(window, window->zIndex());
        window->setMaximum(false);
        window->stopMoveStateForce();
        moveSharingWidget(window, false);
        if (window->getMinimum())
            window->hide();
    }
    onSharingWidgetSorted();
}

void SharingWidgetMgr::setMinimizeSlot(SharingWidget *window, bool minimised)
{
    if (!m_fullScreen) {
        updateRestoreBtn();
        return;
    }

    if (minimised) {
        removeTab(indexOf(window));
        if (count() == 0) {
            hide();
            qInfo() << "hide for count is 0";
        }
        showTopmostTab();
    } else {
        if (indexOf(window) < 0) {
            window->setMaximum(true);
            addWindowTab(window);
        }
        if (!isVisible()) {
            show();
            qInfo() << "show for count is not 0";
        }
        if (window == m_windows.topmostShown()) // others may lie above it, minimised
            setCurrentPage(window);
    }
    showHideTabbar();
    updateRestoreBtn();
}

void SharingWidgetMgr::showTopmostTab()
{
    SharingWidget *top = m_windows.topmostShown();
    if (m_fullScreen && top && m_windows.size() > 1)
        setCurrentPage(top);
}

// --- All windows together

void SharingWidgetMgr::setWidgetMinimize(bool minimize, bool send, bool withoutAnimation, bool animateEach)
{
    m_allMinimized = minimize;
    updateRestoreBtn();

    if (!m_fullScreen) {
        for (SharingWidget *window : m_windows.windows())
            window->setVisible(!window->getMinimum());
    }
    if (minimize && !withoutAnimation && canFlyToButton()) {
        if (animateEach)
            flyAllToButton();
        m_restoreButton->setFocus(Qt::ActiveWindowFocusReason);
    }
    if (m_fullScreen && !m_windows.isEmpty()) {
        setVisible(!minimize && !isAllSharingWidgetMin());
        qInfo() << "hide or show:" << isVisible();
    }

    if (!minimize)
        refreshDisplay();
    if (send)
        sendWidgetsGlobalInfo();
}

void SharingWidgetMgr::flyAllToButton()
{
    const QRect target = flightTarget(QString());
    if (m_fullScreen) {
        flyPicture(parentWidget(), grab(), geometry(), target, AllFlightMs);
        return;
    }
    for (SharingWidget *window : m_windows.windows()) {
        const QPixmap picture = window->grab(window->rect().marginsRemoved(window->shadowMargin()));
        const QRect start = window->geometry().marginsRemoved(window->shadowMargin());
        flyPicture(parentWidget(), picture, start, target, AllFlightMs);
        window->setThumbnail(picture);
    }
}

// --- One window

bool SharingWidgetMgr::canFlyToButton() const
{
    return parentWidget() && m_classroom && m_restoreButton && m_restoreButton->isButtonVisible();
}

// The middle half of the button, so that pictures end inside it.
QRect SharingWidgetMgr::flightTarget(const QString &dockItemId) const
{
    const QPoint topLeft = m_classroom->mapFromGlobal(m_restoreButton->dockItemGlobalPos(dockItemId));
    const int dx = m_restoreButton->width() / 4;
    const int dy = m_restoreButton->height() / 4;
    return QRect(topLeft, m_restoreButton->size()).adjusted(dx, dy, -dx, -dy);
}

void SharingWidgetMgr::minmizeAnimation(SharingWidget *window, bool isLocal)
{
    if (!canFlyToButton())
        return;
    const auto model = Model::getInstance();
    if (model && model->isTabletClass()) {
        tabletMinimizeAnimation(window, isLocal);
        return;
    }

    const QPixmap picture = window->captureContent();
    window->setThumbnail(picture);
    QRect start = window->geometry().marginsRemoved(window->shadowMargin());
    if (m_fullScreen)
        start.moveTopLeft(mapToParent(start.topLeft()));
    flyPicture(parentWidget(), picture, start, flightTarget(window->getDockItemId()), FlightMs);
    m_restoreButton->setCoursewareIcon(window->getTypeIconPath(), window->getThumbnail());
}

void SharingWidgetMgr::tabletMinimizeAnimation(SharingWidget *window, bool isLocal)
{
    if (!isLocal || !canFlyToButton())
        return;

    const QPixmap picture = window->captureContent();
    window->setThumbnail(picture);
    const QRect content = window->getContainerGeometry();
    const QRect start(window->mapToGlobal(content.topLeft()), content.size());
    const QRect end(m_restoreButton->dockItemGlobalPos(window->getDockItemId()), QSize(1, 1));

    auto *view = new PixAnimateView(window->window());
    view->setAnimates({{picture, window, start, QRect(), end, FlightMs}});
    connect(view, &PixAnimateView::finished, view, &QObject::deleteLater);
    view->start();
}
