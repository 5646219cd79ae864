#pragma once

#include <KvoBase/ownfiles.h>

class QWidget;

// What a user had not saved when its window ended, whoever ended it: see KeptWork.
namespace UnsavedWork {

OwnFiles files(); // notes of what is open, and of what it belongs to

// Over the client, once the window has gone.
void tell(QWidget *client, const QString &text);
void tellWhetherKept(QWidget *client, const QString &fileName, bool isKept, const QString &name,
    const char *whereKept = "ID_UnsavedWork_Kept");
void endNotice(const QString &name); // that work is open again

} // namespace UnsavedWork
