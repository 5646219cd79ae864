// What becomes of the windows when the connection to the class is lost.

#include "common/lostpages.h"
#include "common/windowids.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <LinkEngine/model.h>

// The class sends its windows again when the member is back. Nobody sends him the pages that he has for
// himself, with what he has written there: they stay.
void SharingWidgetMgr::onNetworkBreakdown()
{
    const auto isOwnPage = [](const SharingWidget *window) {
        return window->fileId() == WindowIds::LocalBrowser || window->fileId() == WindowIds::StudyRoom;
    };
    const SharingWidget *shown = m_windows.topmostShown();
    rememberFocus(shown ? shown->window()->focusWidget() : nullptr);
    m_windows.forEach([&](SharingWidget *window) {
        if (!isOwnPage(window))
            window->onBasicBreakDown();
    });
    forgetClass();
    if (const QPointer<Model> model = Model::getInstance()) {
        connect(model, &Model::connectionChanged, m_classScope.get(), [this](bool isConnected) {
            if (isConnected)
                m_lostFocus.clear(); // a window that hasn't come back was closed meanwhile
        });
    }
    m_windows.forEach(
        [&](SharingWidget *window) {
            if (!isOwnPage(window))
                onCloseWidget(window, false);
        },
        WindowStack::FromTop);
    setFullScreen(false, false);
    setWidgetMinimize(false, false, false, true);
    closeExtendSharing();
}

void SharingWidgetMgr::rememberFocus(QWidget *focused)
{
    m_lostFocus.clear();
    m_windows.forEach([this, focused](const SharingWidget *window) {
        if (window->isAncestorOf(focused))
            m_lostFocus = window->fileId();
    });
    LostPages::rememberFocus(focused);
}
