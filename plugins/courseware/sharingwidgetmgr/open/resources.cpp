// Resources of exams, and test papers.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::openTestResourceShare(TestResourceType, QString)
{
    notBuilt("openTestResourceShare");
}

void SharingWidgetMgr::createExamResourceShareWidgetAsTool(QString, QString, QSize)
{
    notBuilt("createExamResourceShareWidgetAsTool");
}

void SharingWidgetMgr::createTestPaperResourceShareWidgetAsTool(QString, QString, QSize)
{
    notBuilt("createTestPaperResourceShareWidgetAsTool");
}
