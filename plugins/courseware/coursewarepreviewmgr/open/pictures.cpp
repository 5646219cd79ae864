// Pictures, in the viewer that turns from one to the next.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/notbuilt.h"

void CoursewarePreviewMgr::openImageFile(FileKey fileKey, QString)
{
    cannotOpenYet("openImageFile", fileKey);
}

void CoursewarePreviewMgr::viewFileList(QString, int, bool, quint64, QWidget *)
{
    notBuilt("viewFileList");
}

void CoursewarePreviewMgr::imgsView(QString, bool, QWidget *)
{
    notBuilt("imgsView");
}

bool CoursewarePreviewMgr::skipPicture(const FileKey &)
{
    return false; // nobody pages through files yet
}
