// PDF files, and what the cloud has made one of: Word and EPUB documents.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/notbuilt.h"

void CoursewarePreviewMgr::openPdfFile(FileKey fileKey, QString)
{
    cannotOpenYet("openPdfFile", fileKey);
}

void CoursewarePreviewMgr::openLocalPdfFile(QString, QWidget *)
{
    notBuilt("openLocalPdfFile");
}
