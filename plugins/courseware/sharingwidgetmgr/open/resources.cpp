// Resources of exams, and test papers.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr/windowfactory.h"

namespace {

const bool registeredResource = WindowFactory::add(SharingWidget::ExamResource, {"test"}, nullptr);
const bool registeredPaper = WindowFactory::add(SharingWidget::TestPaperResource, {"exam"}, nullptr);

} // namespace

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
