// Videos.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/notbuilt.h"

void CoursewarePreviewMgr::openVideoFile(FileKey fileKey, QString, QString, QSize, QString, QVariant)
{
    cannotOpenYet("openVideoFile", fileKey);
}

void CoursewarePreviewMgr::onPlayVideo(QString)
{
    notBuilt("onPlayVideo");
}
