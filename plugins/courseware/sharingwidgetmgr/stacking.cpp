/*
 * Keeps the order in which the shared windows lie over each other and brings the display in line
 * with it. A window's z-index is changed through changeZIndexOfWidget, which re-sorts m_windows
 * and refreshes; setActiveWidgetSlot then sends the window's status. In full screen the front
 * window is the current page, otherwise the sorted list is emitted for reordering.
 */
#include "common/windowids.h"
#include "fullscreen.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoPainterBase/kvopainter.h>

void SharingWidgetMgr::changeZIndexOfWidget(SharingWidget *window, uint zIndex)
{
    if (window->zIndex() == zIndex)
        return;

    // Taken out before the number changes and put back after, so that insert sees the new one.
    const bool isStacked = m_windows.remove(window);
    window->setZIndex(zIndex);
    if (!isStacked)
        return; // on an extended screen
    m_windows.insert(window);
    refreshDisplay();
    updateRestoreBtn();
}

uint SharingWidgetMgr::frontZIndex(const SharingWidget *window) const
{
    const SharingWidget *front = m_windows.topmost(
        [window](const SharingWidget *other) { return other != window && !other->getMinimum(); });
    const bool isKept = getFullScreen() && front && front->isKeptForEach()
        && !WindowIds::isOwnPage(window->fileId()); // which only this member sees
    // Above a kept page numbered 7 this gives 6, just below it; otherwise a highest number of 7
    // gives 8. The qMax keeps 0 from wrapping round, as the numbers are unsigned.
    return isKept ? qMax(1U, front->zIndex()) - 1 : getMaxZIndex() + 1;
}

void SharingWidgetMgr::showHere(SharingWidget *window)
{
    if (getFullScreen() && !window->getMinimum())
        m_fullScreen->setCurrentPage(window);
}

// Only this member sees them, and what the class opens is to be seen.
void SharingWidgetMgr::putOwnPagesBelow(const SharingWidget *window)
{
    m_windows.forEach([&](SharingWidget *page) {
        if (WindowIds::isOwnPage(page->fileId()) && page->zIndex() >= window->zIndex())
            changeZIndexOfWidget(page, qMax(1U, window->zIndex()) - 1);
    });
}

void SharingWidgetMgr::keepZIndexesLow()
{
    if (!m_authority || m_windows.maxZIndex() <= SharingWidget::HighestZIndex)
        return;
    const QList<SharingWidget *> windows = m_windows.windows();
    uint zIndex = 0;
    // Three windows become 1, 2 and 3 in list order. All are numbered before the first status goes
    // out.
    for (SharingWidget *window : windows)
        window->setZIndex(++zIndex);
    for (SharingWidget *window : windows)
        window->sendStatus();
}

void SharingWidgetMgr::refreshDisplay()
{
    if (getFullScreen())
        m_fullScreen->setMaxZIndexWidgetAsCurrent();
    else
        onSharingWidgetSorted();
}

void SharingWidgetMgr::onSharingWidgetSorted()
{
    const auto windows = m_windows.windows();
    emit reorderSharingWidget(QVector<QWidget *>(windows.begin(), windows.end()));
}

bool SharingWidgetMgr::isTopmost(const SharingWidget *window) const
{
    return m_windows.isTopmost(window) && (!window->isVisible() || window == m_windows.frontHere());
}

void SharingWidgetMgr::setActiveWidgetSlot(SharingWidget *window)
{
    if (!m_windows.isTopmost(window)) {
        changeZIndexOfWidget(window, frontZIndex(window));
        if (!window->getWhiteBoard())
            window->setFocus();
        window->sendStatus();
    } else if (!isTopmost(window)) {
        // Already highest in the order but not in front here: showing it again is enough, with no
        // new number and no status.
        refreshDisplay();
    }
    showHere(window);
}

void SharingWidgetMgr::bringForward(SharingWidget *window)
{
    if (!getFullScreen()) {
        window->setMinimum(false);
        window->onActivateWidget();
    } else if (!window->isVisible() || currentWidget() != window) {
        window->setMinimum(false);
        window->onActivateWidget();
        emit window->activateWidget(window);
    }
    window->sendSharingExtensionInfo(false);
    bringIntoView(window);
    m_keyboard.giveToFront();
}
