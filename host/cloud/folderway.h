#pragma once

#include "cloudmessages.h"

struct ChosenFolder
{
    QString name; // empty: a disk itself
    bool isOfSchool = false;
};

// disks: the answer that lists all folders.
ChosenFolder folderWith(quint64 folderId, const CloudAnswer &disks);
