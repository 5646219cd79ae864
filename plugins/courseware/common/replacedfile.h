#pragma once

#include <WebRelayEngine/fileuploadmanager.h>

struct FileKey;

// A file may be deleted in the cloud while somebody changes it here. Saved, it becomes a new one of the same
// name, and the user reads so.
//
// answer: to the upload of what lies at path, which has to stay until then. Gets the new file's id if there
// is one. Give the upload what this returns.
FileUploadManager::EditAnswer1 orAsNewFile(const FileKey &key, const QString &fileName, const QString &path,
    const FileUploadManager::EditAnswer1 &answer);
