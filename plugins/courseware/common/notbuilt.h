#pragma once

#include "common/textid.h"
#include "filekey.h"

#include <KvoWidgets/simplemessagepopup.h>

#include <QDebug>

// The one log line of an operation whose windows do not exist yet. Who has asked for one is told.
inline void notBuilt(const char *operation)
{
    qWarning() << operation << "opens nothing yet";
    SimpleMessagePopup::popupSimpleMessage(trId("ID_sharing_NotAvailable"), nullptr, 0);
}

// The same for a file: who has opened it is told.
inline void notBuilt(const char *operation, const FileKey &fileKey)
{
    qWarning() << operation << "opens nothing yet";
    SimpleMessagePopup::popupSimpleMessage(trId("ID_sharing_FileTypeCannotOpen"), fileKey.parentWidget, 0);
}
