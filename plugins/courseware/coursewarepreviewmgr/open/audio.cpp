// Sound.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

void CoursewarePreviewMgr::openAudioFile(FileKey fileKey, QString)
{
    cannotOpenYet("openAudioFile", fileKey);
}
