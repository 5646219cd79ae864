#pragma once

#include "filekey.h"

// Where the changes of a board go when nobody picks another place. Save, Cancel and Close agree on it.
enum class SaveTarget {
    LocalFile, // over the file of this computer
    Homework, // kept here, and the host is told
    CloudFile, // as the new content of the cloud's file
    Dialog, // the user picks a place
};

SaveTarget saveTargetOf(const FileKey &key, quint64 fileId, bool mayReplaceSource);
