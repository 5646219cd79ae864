// The window with several shared web pages.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::openMultWebShare(QString, bool, WebShowType)
{
    notBuilt("openMultWebShare");
}

// Without such a window everything is allowed.
void SharingWidgetMgr::multiWebShareStatus(bool &canOperate, bool &notPracticing)
{
    canOperate = true;
    notPracticing = true;
}

void SharingWidgetMgr::createMultWebShareWidgetAsTool(QString, bool, WebShowType, bool, QString)
{
    notBuilt("createMultWebShareWidgetAsTool");
}
