#pragma once

#include "common/cloudfolder.h"
#include "filekey.h"

#include <QMap>
#include <QVariant>

// What the cloud is asked for to copy a file into a folder, and what its answer means.
struct SaveRequest
{
    enum Format { Form, Json };

    const char *operation = ""; // for the log
    QString path; // empty: there is no way to copy such a file
    QMap<QString, QVariant> fields; // the types of their values count
    Format format = Form;

    // In the answer, the id of the copy. Without one it is the file itself that was opened recently.
    QString idField;
    bool isRecentlyOpened = true; // the copy
    bool offersUpgrade = false; // when the disk is full
    bool isTracked = false;
};

// The origin of the file decides, in some cases also whose disk the folder lies on.
SaveRequest saveRequestFor(const FileKey &key, const CloudFolder &folder);
