#pragma once

#include <QFileInfo>
#include <QJsonObject>

// What the service knows of a file of the cloud disk: its type and what came of it, by which clients open it.
// It is kept beside the file, as "NAME.record", or follows from the file's name.
namespace FileRecord {

extern const QString Suffix;

QJsonObject of(const QFileInfo &file);
QString shownName(const QFileInfo &file); // which the record may have changed
bool keep(const QString &path, const QJsonObject &record);

} // namespace FileRecord
