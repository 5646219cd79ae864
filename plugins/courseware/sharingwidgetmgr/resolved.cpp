#include "sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::initConverter(
    CoursewareFileDetail *, const FileKey &, const QString &, bool, bool, bool)
{
    notBuilt("initConverter");
}
