// The remote desktop.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::openVncWindow(QString, ushort, QString)
{
    notBuilt("openVncWindow");
}

void SharingWidgetMgr::createVncWidgetAsTool(QString, ushort, QString)
{
    notBuilt("createVncWidgetAsTool");
}
