// Pictures of an exam, to be marked and written on.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/notbuilt.h"

void CoursewarePreviewMgr::openExamImageEditor(QString, bool, QWidget *)
{
    notBuilt("openExamImageEditor");
}
