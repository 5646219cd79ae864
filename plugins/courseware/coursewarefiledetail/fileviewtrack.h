#pragma once

#include "filekey.h"

// Reports that a courseware file was opened (operation 0) or closed (any other), with page count and length
// of the content when it happened in a class.
void trackFileViewOperation(
    FileKey key, QString fileType, int operation, bool isFromClassroom, int pageCount, int fileLength);
