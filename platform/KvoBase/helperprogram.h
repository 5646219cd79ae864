#pragma once

#include <QStringList>

// Programs of this system that members start.
namespace HelperProgram {

// Beside this program or library, or in the folder for programs next to the library's. Empty: there is none.
QString find(const QString &name);

// One that serves several members: it goes on without who has started it.
void start(const QString &file, const QStringList &arguments);

// From now on, those that this process starts write their errors where it does.
void hearErrors();

} // namespace HelperProgram
