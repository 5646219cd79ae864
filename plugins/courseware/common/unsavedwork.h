#pragma once

#include <KvoBase/ownfiles.h>

class QWidget;

// What a user had not saved when its window ended, whoever ended it. It stays on this computer until he opens
// the same again, unless there is too much of it.
namespace UnsavedWork {

// The name says of what, and of which version of it: on another one the work makes no sense. Several windows
// may leave work under one name.
bool keep(const QString &name, const QByteArray &content); // false when the disk takes nothing
QByteArray read(const QString &name); // the newest; empty: there is none
bool has(const QString &name, const QByteArray &content);
void drop(const QString &name, const QByteArray &content);

// Over the client, once the window has gone.
void tell(QWidget *client, const QString &text);
void tellWhetherKept(QWidget *client, const QString &fileName, bool isKept, const QString &name);
void endNotice(const QString &name); // that work is open again

OwnFiles files(); // for kinds with files of their own there

} // namespace UnsavedWork
