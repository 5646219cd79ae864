#pragma once

#include "cloudmessages.h"

// Answers which way leads to a folder. disks: the answer that lists all folders.
CloudAnswer wayToFolder(const CloudRequest &request, const CloudAnswer &disks);

// Empty for the disks themselves.
QString folderName(quint64 folderId, const CloudAnswer &disks);
