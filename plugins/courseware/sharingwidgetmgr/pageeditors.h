#pragma once

#include "sharingwidget/windowsurroundings.h"

class SharingWidgetMgr;
class WindowStack;

// Image editors, and the pages that asked for them: a page is masked until its editor closes, and gets the
// pictures back.
class PageEditors final
{
public:
    PageEditors(SharingWidgetMgr *manager, const WindowStack &windows);

    void returnHomeworkImages(SharingWidget *editor) const; // when some have changed
    void unmaskRequester(SharingWidget *editor) const;
    void closeEditorsOf(const SharingWidget &page, WindowSurroundings::PageEnd end) const;
    bool asksToCloseEditorsOf(const SharingWidget &page) const; // false: there are none

private:
    SharingWidget *requesterOf(const SharingWidget *editor) const; // null when it isn't open
    SharingWidget *editorOf(const SharingWidget &page) const; // null when there is none

    SharingWidgetMgr *const m_manager;
    const WindowStack &m_windows;
};
