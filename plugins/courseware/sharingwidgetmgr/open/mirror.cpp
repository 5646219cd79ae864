// Screens of other devices, cast or mirrored into the class.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::openMirrorWidget()
{
    notBuilt("openMirrorWidget");
}

void SharingWidgetMgr::openKvoMirrorWidget(int)
{
    notBuilt("openKvoMirrorWidget");
}
