/*
 * Copies the lists that lie beside the program into the user's data folder, file by file. Files
 * found only in the target stay.
 */
#include "webapplist.h"

#include <KvoBase/wholefile.h>

#include <QCoreApplication>
#include <QDebug>
#include <QDir>
#include <QStandardPaths>

void WebAppList::bringUpToDate()
{
    const QDir source(
        QCoreApplication::applicationDirPath() + QStringLiteral("/../samples/webapps/cloudfileconfig"));
    const QDir target(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation)
        + QStringLiteral("/cloudfileconfig"));
    // Creates the folder itself, with its parents, as writing needs it.
    target.mkpath(QStringLiteral("."));
    for (const QString &name : source.entryList(QDir::Files)) {
        const QByteArray content = WholeFile::read(source.filePath(name));
        // Equal files are not written again, which spares those who read them a needless change.
        if (content == WholeFile::read(target.filePath(name)))
            continue;
        QString error;
        // A failure is logged and the remaining files still get their turn.
        if (!WholeFile::write(target.filePath(name), content, &error)) // other members may be reading it
            qWarning() << "The list of web applications can't be kept:" << error;
    }
}
