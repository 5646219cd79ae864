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

QByteArray read(const QString &path); // empty when it can't be read

} // namespace WholeFile
