// Boards, in the board editor.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/notbuilt.h"

void CoursewarePreviewMgr::openEdbFile(FileKey fileKey, QString)
{
    cannotOpenYet("openEdbFile", fileKey);
}

void CoursewarePreviewMgr::openEdbEditor(bool, quint64, quint64, int, quint64, int)
{
    notBuilt("openEdbEditor");
}

void CoursewarePreviewMgr::onOpenLocalFile(QString)
{
    notBuilt("onOpenLocalFile");
}
