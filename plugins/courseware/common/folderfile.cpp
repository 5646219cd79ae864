/*
 * Writes bytes to a file on a disk thread and reports the outcome to a callback. save() only
 * queues written(), which works on its own copies of path and bytes and fills one of the result's
 * texts.
 */
#include "folderfile.h"

#include "replacedfile.h"
#include "writeerrortext.h"

#include <KvoBase/diskthread.h>
#include <KvoBase/wholefile.h>
#include <KvoUtils/kvoutils.h>

#include <async/qtfuture.h>
#include <QSaveFile>
#include <QtConcurrent>

static FolderFile written(const QString &path, const QByteArray &bytes)
{
    FolderFile result;
    if (!KvoUtils::folderIsWriteable(path, result.closedFolder))
        return result;
    QSaveFile file(path);
    // QSaveFile writes to a temporary file until it is committed, so a failed open or write leaves
    // the former file as it was.
    if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size() || !WholeFile::commit(file))
        result.error = writeErrorText(file.error());
    else
        result.version = localVersion(path);
    return result;
}

void FolderFile::save(const QString &path, const QByteArray &bytes, QObject *context, const Then &then)
{
    KvoFuture::observe(QtConcurrent::run(anyDiskThread(), written, path, bytes)).subscribe(context, then, [] {
    });
}
