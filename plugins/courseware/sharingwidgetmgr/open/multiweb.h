#pragma once

class SharingWidgetMgr;

// Before another page opens. False: the browser in which students practise has to stay, and says why.
bool closePracticeBrowser(const SharingWidgetMgr *manager);
