// Slide decks.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

void CoursewarePreviewMgr::openH5pptFile(FileKey fileKey, QString, QSize, int)
{
    cannotOpenYet("openH5pptFile", fileKey);
}

void CoursewarePreviewMgr::openH5pptV10File(FileKey fileKey, QString, QSize, int)
{
    cannotOpenYet("openH5pptV10File", fileKey);
}

void CoursewarePreviewMgr::openIpptFile(FileKey fileKey, QString, QSize, int, QString)
{
    cannotOpenYet("openIpptFile", fileKey);
}

void CoursewarePreviewMgr::openEpptFile(FileKey fileKey, QString, QSize, QString)
{
    cannotOpenYet("openEpptFile", fileKey);
}
