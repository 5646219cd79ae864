/*
 * Writes files by way of a temporary one that takes the target's name at the end, so a reader
 * meets the old content or the new, but no mixture.
 */
#include "wholefile.h"

#include <QFile>
#include <QSaveFile>
#include <QTemporaryFile>

#include <filesystem>

bool WholeFile::commit(QSaveFile &file)
{
    // flush() fails when the last buffered bytes don't fit; commit() is then skipped and the old
    // file stays.
    return file.flush() && file.commit();
}

bool WholeFile::write(const QString &path, const QByteArray &bytes, QString *error)
{
    QSaveFile file(path);
    const bool isWritten
        = file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && commit(file);
    if (!isWritten && error)
        *error = file.errorString();
    return isWritten;
}

bool WholeFile::writeUnsynced(const QString &path, const QByteArray &bytes)
{
    QTemporaryFile next(path + QStringLiteral(".XXXXXX"));
    if (!next.open() || next.write(bytes) != bytes.size() || !next.flush())
        return false;
    std::error_code error;
    std::filesystem::rename(next.fileName().toStdU16String(), path.toStdU16String(), error);
    // Once renamed, the file is the target and must outlive this object. After a failure the
    // destructor removes it.
    next.setAutoRemove(bool(error));
    return !error;
}

QByteArray WholeFile::read(const QString &path, QString *error)
{
    QFile file(path);
    const QByteArray bytes = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    // An empty file leaves error untouched, which tells it from one that can't be read.
    if (error && file.error() != QFile::NoError)
        *error = file.errorString();
    return bytes;
}
