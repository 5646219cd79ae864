#pragma once

#include <QStringList>

// Programs of this system beside the one that runs.
namespace HelperProgram {

// Beside this program or library, or in the folder for programs next to the library's. Empty: there is none.
QString find(const QString &name);

// One that serves several members: the first who needs it starts it, and it goes on without him.
void start(const QString &file, const QStringList &arguments);

// From now on, those that this process starts write their errors where it does.
void hearErrors();

} // namespace HelperProgram
