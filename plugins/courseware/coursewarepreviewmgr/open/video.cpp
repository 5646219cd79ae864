// Videos.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

void CoursewarePreviewMgr::openVideoFile(FileKey fileKey, QString, QString, QSize, QString, QVariant)
{
    cannotOpenYet("openVideoFile", fileKey);
}
