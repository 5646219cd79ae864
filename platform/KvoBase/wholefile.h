#pragma once

#include <QByteArray>
#include <QString>

class QSaveFile;

// Files that are there whole, or not at all.
namespace WholeFile {

// In place of QSaveFile::commit(), which puts a part of the file in its place when the disk is full.
bool commit(QSaveFile &file);

// Replaces the file. error: why that failed.
bool write(const QString &path, const QByteArray &bytes, QString *error = nullptr);

// The same for what a window writes while it is used: nobody waits for the disk, which may take a second. The
// file outlives this program from here on, but a power cut only once the system has found time for it.
bool writeUnsynced(const QString &path, const QByteArray &bytes);

QByteArray read(const QString &path, QString *error = nullptr); // empty when it can't be read

} // namespace WholeFile
