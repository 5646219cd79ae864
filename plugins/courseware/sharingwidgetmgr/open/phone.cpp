// The screen of a phone, mirrored into the class.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::openMirrorWidget()
{
    notBuilt("openMirrorWidget");
}
