#pragma once

#include <QMap>
#include <QVariant>

struct FileKey;

// Usage event: what the user does with a file of the cloud, outside a class. values: what the key doesn't
// tell, or tells otherwise.
void trackCloudFileOperation(const FileKey &key, const QMap<QString, QVariant> &values);

// Where the file comes from and how large it is, for events that tell it.
QMap<QString, QVariant> originOf(const FileKey &key);
