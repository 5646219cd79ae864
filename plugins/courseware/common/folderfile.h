#pragma once

#include <QByteArray>
#include <QString>

#include <functional>

class QObject;

// Saves a file in a folder of this computer. That may be a slow stick: the window goes on meanwhile, and the
// program ends later. then hears how it went, unless the context is gone.
struct FolderFile
{
    QString closedFolder; // what the user reads if nothing can be written there
    QString error; // or why this file can't
    QString version; // the localVersion() of what has been written: another program may go on in it at once

    bool isSaved() const { return closedFolder.isEmpty() && error.isEmpty(); }

    using Then = std::function<void(const FolderFile &file)>;
    static void save(const QString &path, const QByteArray &bytes, QObject *context, const Then &then);
};
