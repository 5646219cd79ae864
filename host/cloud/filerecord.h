#pragma once

#include <QJsonObject>
#include <QString>

// What the service knows of a file of the cloud disk: its type and what came of it, by which clients open it.
// Unless it is kept in a file of its own, it follows from the file's name.
namespace FileRecord {

QJsonObject ofName(const QString &fileName);
QJsonObject ofFile(const QString &path); // which tells a film from a text where both have the same suffix

// With addresses that lead to this version of the file, as far as they are its own. See KeptVersions.
QJsonObject ofVersion(QJsonObject record, const QString &fileName, const QByteArray &version);

} // namespace FileRecord
