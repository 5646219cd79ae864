/*
 * Each new object probes the system's usual place with a throwaway file. After one failure, shared
 * by all objects, open() creates the application's data folder and puts files there instead.
 */
#include "temporaryfileex.h"

#include <QDir>
#include <QStandardPaths>

bool TemporaryFileEx::s_defaultLocationUsable = true;

TemporaryFileEx::TemporaryFileEx()
{
    checkDefaultLocation();
}

bool TemporaryFileEx::open()
{
    if (!s_defaultLocationUsable && !isOpen()) {
        const QDir folder(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation));
        folder.mkpath(".");
        setFileTemplate(folder.filePath("Zembra.XXXXXX"));
    }
    return QTemporaryFile::open();
}

void TemporaryFileEx::checkDefaultLocation()
{
    QTemporaryFile probe;
    if (!probe.open())
        s_defaultLocationUsable = false;
}
