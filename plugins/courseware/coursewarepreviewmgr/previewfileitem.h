#pragma once

#include "previewrequests.h"

class QJsonObject;

// One file of a list that the client hands over.
struct PreviewFileItem
{
    FileKey key;
    PreviewRequest request;

    // False for a gallery's picture: it has only an address.
    bool isInCloud() const { return key.userFileId != 0 || key.sourceId != 0; }
    bool isImageFile() const;

    // As the cloud lists the files of a folder.
    static PreviewFileItem fromCloud(const QJsonObject &entry);
};
