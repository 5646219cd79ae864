#pragma once

#include "filekey.h"

// What the title bar of a preview offers the user.
struct PreviewButtons
{
    // canShare: what the client says. suffix: of the file as it is shown.
    PreviewButtons(const FileKey &key, const QString &suffix, bool canShare);

    bool share;
    bool saveToCloud;
    bool download;
    bool print;
    bool convert; // to a document or deck that is edited online
};
