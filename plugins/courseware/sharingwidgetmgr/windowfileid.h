#pragma once

#include "filekey.h"

struct WindowIdForm
{
    bool homework;
    bool dragged;
    bool notShared; // the other members never hear of the window
};

// The id under which the window of a cloud file lives for all members: "file-owner" and, if need be, what
// sets it apart.
QString windowFileId(const FileKey &key, quint64 localUid, const WindowIdForm &form);
