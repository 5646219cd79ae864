// Screens of other devices, cast into the class.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::openKvoMirrorWidget(int)
{
    notBuilt("openKvoMirrorWidget");
}
