#include "quarnelplugin.h"

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include <ExtensionHost/extension.h>
#include <KvoUtils/doubleclicks.h>

bool QuarnelPlugin::load()
{
    guardDoubleClicks();
    m_sharingWidgetMgr = new SharingWidgetMgr(nullptr);
    m_previewMgr = new CoursewarePreviewMgr(nullptr);
    Extension::instance()->addObject(m_sharingWidgetMgr);
    Extension::instance()->addObject(m_previewMgr);
    return true;
}
