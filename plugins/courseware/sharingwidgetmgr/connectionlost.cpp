// What becomes of the windows when the connection to the class is lost.

#include "common/windowids.h"
#include "fullscreen.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <QPropertyAnimation>

// They have closed, as far as the member sees. But all that he is writing in them goes on, also what he has
// under his hand, until the class has told which of them it still has.
void SharingWidgetMgr::onNetworkBreakdown()
{
    forgetStatuses();
    m_windows.forEach([this](SharingWidget *window) {
        if (!WindowIds::isOwnPage(window->fileId()))
            putAside(window);
    });
    if (const QWidget *classroom = parentWidget())
        m_coveredWindows.update(classroom);
    setFullScreen(false, false);
    setWidgetMinimize(false, false, false, true);
    awaitExtended();
}

void SharingWidgetMgr::putAside(SharingWidget *window)
{
    QWidget *client = this->window();
    QWidget *focused = client->focusWidget();
    if (getFullScreen() && (window == focused || window->isAncestorOf(focused))) {
        m_lostFocus = focused; // as its tab goes
        client->setFocus(Qt::ActiveWindowFocusReason); // he hasn't gone on elsewhere
    }
    m_windows.remove(window);
    m_awaited.insert(window);
    window->onBasicBreakDown();
    window->stopMoveStateForce();
    window->geometryAnimation()->stop();
    m_fullScreen->remove(window);
    emit sigCloseWidget(window->fileId());
}

void SharingWidgetMgr::bringBack(SharingWidget *window)
{
    m_awaited.remove(window);
    m_windows.insert(window);
    window->onBackInClass();
    window->setMaximum(getFullScreen());
    window->setValidArea(m_classroomRect);
    window->setWidgetMinimumSize();
    window->onClassroomSizeChanged();
    window->setAuthority(m_authority);
    const bool wasMinimised = window->getMinimum();
    if (!wasMinimised || !getFullScreen())
        showWidgetOnCreate(window);
    if (wasMinimised) { // if it still is, the class says so
        window->hide();
        m_awaitedMinimised.insert(window->fileId());
    }
    m_coveredWindows.update(window->parentWidget());
    applyWaitingExtension(window);
    updateRestoreBtn();
}

SharingWidget *SharingWidgetMgr::findAlsoAwaited(const QString &fileId) const
{
    SharingWidget *window = getSharingWidget(fileId);
    return window ? window : m_awaited.find(fileId);
}

// The class has told all that it has. Of some windows it may have to hear first.
void SharingWidgetMgr::onConnectionChanged(bool isConnected)
{
    if (!isConnected)
        return;
    m_awaited.forEach([this](SharingWidget *window) {
        if (!window->isAheadOfClass())
            return;
        const bool isNew = !window->isKnownToClass();
        bringBack(window);
        if (!isNew)
            return;
        m_awaitedMinimised.remove(window->fileId()); // nobody else can say so
        if (window->isShared())
            window->startSharing(); // its content came when nobody could be told
    });
    closeAwaited();
    for (const QString &fileId : std::exchange(m_awaitedMinimised, {})) {
        if (SharingWidget *window = getSharingWidget(fileId))
            window->setMinimum(false);
    }
    closeMissingExtended();
    if (m_lostFocus && m_lostFocus->isVisible() && window()->focusWidget() == window())
        m_lostFocus->setFocus(Qt::ActiveWindowFocusReason);
    m_lostFocus.clear();
    m_windows.forEach(std::mem_fn(&SharingWidget::closeIfDecided));
}

// Editors lie over the pages that get their pictures back.
void SharingWidgetMgr::closeAwaited()
{
    m_awaited.forEach([this](SharingWidget *window) { onCloseWidget(window, false); }, WindowStack::FromTop);
}
