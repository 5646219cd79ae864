#pragma once

#include "common/textid.h"
#include "filekey.h"

#include <KvoWidgets/simplemessagepopup.h>

#include <QDebug>

// The one log line of an operation whose windows do not exist yet.
inline void notBuilt(const char *operation)
{
    qWarning() << operation << "opens nothing yet";
}

// The same for a file: who has opened it is told.
inline void notBuilt(const char *operation, const FileKey &fileKey)
{
    notBuilt(operation);
    SimpleMessagePopup::popupSimpleMessage(trId("ID_sharing_FileTypeCannotOpen"), fileKey.parentWidget, 0);
}
