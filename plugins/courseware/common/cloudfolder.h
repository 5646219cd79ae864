#pragma once

#include <QtGlobal>

#include <optional>

class QWidget;
struct FileKey;

// Where in the cloud a file goes.
struct CloudFolder
{
    quint64 folderId = 0;
    quint64 orgDiskId = 0; // 0: on the user's own disk
    quint64 sid = 0; // the school of that disk
};

// Lets the user choose, over the window, where to save its file. Nothing when he doesn't, or when the window
// has gone meanwhile.
std::optional<CloudFolder> pickCloudFolder(QWidget *window, const FileKey &fileKey);
