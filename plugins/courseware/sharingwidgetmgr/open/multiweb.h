#pragma once

class SharingWidget;
class SharingWidgetMgr;

// Before another page opens. False: the browser in which students practise has to stay, and says why.
bool closePracticeBrowser(const SharingWidgetMgr *manager);

// The page that all see makes room for another one. False: it stays, or others have closed it meanwhile.
bool mayReplacePage(SharingWidget *page);
