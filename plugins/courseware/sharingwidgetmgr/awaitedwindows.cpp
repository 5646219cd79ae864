#include "awaitedwindows.h"

#include "common/windowids.h"
#include "fullscreen.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoUtils/skizzepentracker.h>

#include <QPropertyAnimation>

AwaitedWindows::AwaitedWindows(SharingWidgetMgr *manager, WindowStack &open)
    : m_manager(manager)
    , m_open(open)
{ }

void AwaitedWindows::putAside()
{
    m_open.forEach([this](SharingWidget *window) {
        if (!WindowIds::isOwnPage(window->fileId()))
            putAside(window);
    });
    const QWidget *classroom = m_manager->parentWidget();
    if (!classroom)
        return;
    m_manager->m_coveredWindows.update(classroom);
    for (QWidget *below : classroom->findChildren<QWidget *>())
        below->update(); // Qt itself leaves their picture on the board: it covers what it would repaint
}

void AwaitedWindows::putAside(SharingWidget *window)
{
    QWidget *client = m_manager->window();
    QWidget *focused = client->focusWidget();
    // Its tab goes, or others have brought it to the front, and he writes in one that they have hidden.
    const bool losesKeys
        = m_manager->getFullScreen() || SkizzePenTracker::instance()->isWritingBeside(focused);
    if (losesKeys && (window == focused || window->isAncestorOf(focused))) {
        m_lostFocus = focused;
        client->setFocus(Qt::ActiveWindowFocusReason); // the user hasn't gone on elsewhere
    }
    m_open.remove(window);
    insert(window);
    window->onBasicBreakDown();
    window->stopMoveStateForce();
    window->geometryAnimation()->stop();
    m_manager->m_fullScreen->remove(window);
    emit m_manager->sigCloseWidget(window->fileId());
}

void AwaitedWindows::bringBack(SharingWidget *window)
{
    remove(window);
    m_open.insert(window);
    window->onBackInClass();
    window->setMaximum(m_manager->getFullScreen());
    window->setValidArea(m_manager->m_classroomRect);
    window->setWidgetMinimumSize();
    window->onClassroomSizeChanged();
    window->setAuthority(m_manager->mayOperate());
    const bool wasMinimised = window->getMinimum();
    if (!wasMinimised || !m_manager->getFullScreen())
        m_manager->showWidgetOnCreate(window);
    if (wasMinimised) { // if it still is, the class says so
        window->hide();
        m_minimised.insert(window->fileId());
    }
    m_manager->m_coveredWindows.update(window->parentWidget());
    m_manager->applyWaitingExtension(window);
    m_manager->updateRestoreBtn();
}

// Of some windows the class may have to hear first.
void AwaitedWindows::goOn()
{
    forEach([this](SharingWidget *window) {
        if (!window->isAheadOfClass())
            return;
        const bool isNew = !window->isKnownToClass();
        bringBack(window);
        if (!isNew)
            return;
        m_minimised.remove(window->fileId()); // nobody else can say so
        if (window->isShared())
            window->startSharing(); // its content came when nobody could be told
    });
    closeAll();
    for (const QString &fileId : std::exchange(m_minimised, {})) {
        if (SharingWidget *window = m_open.find(fileId))
            window->setMinimum(false);
    }
    const QWidget *client = m_manager->window();
    if (m_lostFocus && m_lostFocus->isVisible() && client->focusWidget() == client)
        m_lostFocus->setFocus(Qt::ActiveWindowFocusReason);
    m_lostFocus.clear();
}

// Editors lie over the pages that get their pictures back.
void AwaitedWindows::closeAll()
{
    forEach([this](SharingWidget *window) { m_manager->onCloseWidget(window, false); }, FromTop);
}
