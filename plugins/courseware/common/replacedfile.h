#pragma once

#include <WebRelayEngine/fileuploadmanager.h>

#include <QFuture>

class QWidget;
struct FileKey;

// A file may be deleted in the cloud, or saved by others, while somebody changes it here; or it is another
// user's. What he saves then becomes a new one beside it, and he reads so.
//
// path: of what is uploaded; it has to stay until the answer, which has the id and name under which it lies
// now. Give the upload what this returns, and the same base.
using SavedFileAnswer = std::function<void(
    int networkError, int errorNo, quint64 userFileId, const QString &fileName, const QString &errorString)>;
FileUploadManager::EditAnswer1 orAsNewFile(const FileKey &key, const BaseVersions &base,
    const QString &fileName, const QString &path, const SavedFileAnswer &answer,
    SavedFrom from = SavedFrom::Home);

// The same with the upload.
void replaceInCloud(const FileKey &key, const BaseVersions &base, const QString &fileName,
    const QString &path, const SavedFileAnswer &answer, SavedFrom from);

// Boards are large: another thread reads it.
QFuture<BaseVersions> baseOfFile(const QString &path);

// Another program may change a file on this computer as well. What was there when a window has opened or
// saved it says localVersion(); whether that is to be replaced, if it is another one by now, the user is
// asked. The window may be gone afterwards.
QString localVersion(const QString &path);
bool mayReplaceLocalFile(QWidget *window, SavedFrom from, const QString &path, const QString &version);
