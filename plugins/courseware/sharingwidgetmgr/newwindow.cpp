#include "common/windowids.h"
#include "dock.h"
#include "extendedwindows.h"
#include "fullscreen.h"
#include "pageeditors.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"
#include "windowfactory.h"

namespace {

constexpr int CascadeStep = 20;
constexpr int CascadeLength = 3;

} // namespace

// --- The new window, whoever opens it

void SharingWidgetMgr::setNewWidgetBasicInfo(SharingWidget *window)
{
    if (m_windows.contains(window))
        return; // some kinds register themselves
    qInfo() << "new window in" << m_classroomRect << "full screen:" << getFullScreen();
    window->initOpenerUid();
    window->setZIndex(frontZIndex(window));
    window->setValidArea(m_classroomRect);
    window->setMaximum(getFullScreen());
    createConnections(window);
    m_windows.insert(window);
    updateRestoreBtn();
}

QPoint SharingWidgetMgr::getWidgetInitPos() const
{
    const int shift = CascadeStep * (qMax(0, m_windows.size() - 1) % CascadeLength);
    return QPoint(48, seatAreaVisible() ? 204 : 98) + QPoint(shift, shift);
}

void SharingWidgetMgr::showWidgetOnCreate(SharingWidget *window)
{
    if (getFullScreen()) {
        m_fullScreen->add(window);
    } else {
        moveSharingWidget(window, false);
        emit showSharingWidget(window, window->zIndex());
        emit sigShowWidget(window->fileId());
    }
    if (m_windows.remove(window)) // it has its id by now, which counts among those that lie equally high
        m_windows.insert(window);
    if (WindowIds::isOwnPage(window->fileId()) && !isTopmost(window))
        changeZIndexOfWidget(window, frontZIndex(window));
    refreshDisplay();
    m_dock->adjustRestorButtonPosition();
}

void SharingWidgetMgr::createConnections(SharingWidget *window)
{
    connect(window, &SharingWidget::widgetClose, this,
        [this](SharingWidget *closing) { onCloseWidget(closing, true); });
    if (!window->isExpansionScreen()) {
        m_coveredWindows.watch(window);
        m_keyboard.watch(window);
    }
    connect(window, &SharingWidget::activateWidget, this, &SharingWidgetMgr::setActiveWidgetSlot);
    connect(window, &SharingWidget::sendSharingMsg, this, [this, window](MOLE::SharingMsg &message) {
        // Steps wait for the line, like strokes on a board: the class takes those that it has a place for.
        // The manager's authority goes with the line, the window's stays.
        const bool mayWait = message.moleType == MOLE::Footpath && m_awaited.contains(window);
        if (mayWait && window->getAuthority())
            sendSteps(message);
        else if (mayTell(*window))
            sendSharingInfo(message);
    });
    connect(window, &SharingWidget::isMoving, this, [this, window](bool shiftPressedOrMultiPoint) {
        emit widgetMoving(window, shiftPressedOrMultiPoint);
    });
    connect(window, &SharingWidget::isPressing, this, [this, window] { emit widgetPress(window); });
    connect(window, &SharingWidget::minimize, this, &SharingWidgetMgr::setMinimizeSlot);
    connect(window, &SharingWidget::sendExtendSharingMsg, this,
        [this](const QString &fileId, bool isMin) { sendExtendSharingInfo({fileId}, isMin); });

    // The client may delete a window together with the classroom that it stands in.
    connect(window, &QObject::destroyed, this, [this, window] {
        m_windows.remove(window);
        m_awaited.remove(window);
        m_extended->remove(window);
    });
}

// --- Opened by another member

void SharingWidgetMgr::createNewWidget(
    QByteArray &data, quint64 sourceUid, uchar clientID, const MOLE::StatusFacts &facts)
{
    const QPointer<SharingWidget> window = WindowFactory::create(
        SharingWidget::peekWidgetType(data), {this, data, sourceUid, MOLE::Palette, clientID});
    if (!window)
        return;

    setNewWidgetBasicInfo(window);
    window->setCreateClientID(clientID);
    if (!restoreNewWindow(window, data, sourceUid, MOLE::Palette, facts))
        return;
    window->setAuthority(m_authority);
    window->setWidgetMinimumSize();
    putOwnPagesBelow(window);
    applyWaitingExtension(window);
}

void SharingWidgetMgr::openAnew(SharingWidget *window)
{
    replace(window, window->saveStatusToByteArray(MOLE::Palette), window->openerUid(),
        window->getCreateClientID(), {});
}

// The class still has a window of that name, minimised or in full screen as it was.
void SharingWidgetMgr::replace(SharingWidget *window, QByteArray status, quint64 sourceUid, uchar clientID,
    const MOLE::StatusFacts &facts)
{
    const bool isFullScreen = getFullScreen();
    if (window->getMinimum() && !m_awaited.waitsForMinimised(window->fileId()))
        m_dock->keepExtensionStatus(window->fileId(), window->saveExtensionStatusToByteArray());
    onCloseWidget(window, false);
    createNewWidget(status, sourceUid, clientID, facts);
    if (getFullScreen() != isFullScreen) // it ended with the window that was replaced
        setFullScreen(isFullScreen, false);
}

// What makes no sense makes no window: the next whole status does. Opening may also ask the user something,
// and the window or the class may have ended before the answer.
bool SharingWidgetMgr::restoreNewWindow(const QPointer<SharingWidget> &window, QByteArray &status,
    quint64 sourceUid, MOLE::MoleType moleType, const MOLE::StatusFacts &facts)
{
    const bool isRestored = window->restoreStatusFromByteArray(status, sourceUid, moleType, facts);
    if (!window || window->hasClosed())
        return false;
    if (!isRestored)
        onCloseWidget(window, false);
    return isRestored;
}
