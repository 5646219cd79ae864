#pragma once

#include <QByteArray>

class QFile;

// The contentVersion() of a file that was just opened. One that hasn't changed since it was last asked for
// isn't read again. content: gets what was read. For all threads.
QByteArray versionOf(QFile &file, QByteArray *content = nullptr);
