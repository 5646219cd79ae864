#pragma once

#include <QJsonObject>
#include <QString>

// JSON objects, each in a file. For all threads.
namespace JsonFile {

QJsonObject read(const QString &path); // from memory while the file is the same; empty: it can't be read
bool write(const QString &path, const QJsonObject &object);

// The last try to read it has failed: what was made of that would replace all that the file holds.
bool isUnread(const QString &path);

} // namespace JsonFile
