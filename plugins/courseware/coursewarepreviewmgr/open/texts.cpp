// Code, texts and HTML files, games and links.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

void CoursewarePreviewMgr::openTextFile(FileKey fileKey, QString)
{
    cannotOpenYet("openTextFile", fileKey);
}

void CoursewarePreviewMgr::openEgameFile(FileKey fileKey, QString)
{
    cannotOpenYet("openEgameFile", fileKey);
}

void CoursewarePreviewMgr::openEdlinkFile(FileKey fileKey, QString)
{
    cannotOpenYet("openEdlinkFile", fileKey);
}
