#pragma once

#include "filekey.h"

class QJsonObject;

// A file as the cloud lists those of a folder, by the name that is shown. It has preview parameters. userId:
// of the signed-in user, who may always operate his own files.
FileKey listedFile(const QJsonObject &entry, quint64 userId);
