/*
 * Writes a page's text to a cache folder and returns a local address for it, marked as a preview
 * by its query. The folder is made if need be, and emptied before the write when it has outgrown
 * its limit.
 */
#include "codepreviews.h"

#include <KvoBase/wholefile.h>
#include <KvoUtils/kvoutils.h>

#include <QDebug>
#include <QDir>
#include <QDirIterator>
#include <QStandardPaths>

namespace {

constexpr qint64 LargestFolder = 100 * 1024 * 1024;
// Without NoDotAndDotDot the parent folder would be among the entries to delete.
constexpr QDir::Filters All = QDir::AllEntries | QDir::NoDotAndDotDot | QDir::Hidden | QDir::System;

} // namespace

QUrl CodePreviews::write(const QString &fileName, const QString &text)
{
    const QString folder
        = QStandardPaths::writableLocation(QStandardPaths::CacheLocation) + QStringLiteral("/codePreviw");
    if (!QDir().mkpath(folder))
        return QUrl();
    // Measured before writing, so the new page may exceed the limit until the next call. Earlier
    // pages go all at once.
    if (folderSize(folder) > LargestFolder)
        deleteFolderContents(folder);
    const QString path = QDir(folder).filePath(KvoUtils::toPathEscaped(fileName));
    if (!WholeFile::writeUnsynced(path, text.toUtf8()))
        return QUrl();
    QUrl url = QUrl::fromLocalFile(path);
    url.setQuery(QStringLiteral("source=codePreview"));
    return url;
}

qint64 CodePreviews::folderSize(const QString &path)
{
    qint64 size = 0;
    QDirIterator files(path, QDir::Files | QDir::Hidden | QDir::System, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        files.next();
        size += files.fileInfo().size();
    }
    return size;
}

bool CodePreviews::deleteFolderContents(const QString &path)
{
    const QDir folder(path);
    if (!folder.exists())
        return false;
    bool isEmpty = true;
    for (const QFileInfo &entry : folder.entryInfoList(All)) {
        // A link to a folder is removed as a link; removeRecursively() could empty the folder it
        // points to.
        const bool isFolder = entry.isDir() && !entry.isSymLink();
        if (isFolder ? QDir(entry.filePath()).removeRecursively() : QFile::remove(entry.filePath()))
            continue;
        qWarning() << "Failed to remove" << (isFolder ? "directory:" : "file:") << entry.absoluteFilePath();
        isEmpty = false;
    }
    return isEmpty;
}
