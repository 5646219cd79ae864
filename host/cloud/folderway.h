#pragma once

#include "cloudmessages.h"

// Empty for the disks themselves. disks: the answer that lists all folders.
QString folderName(quint64 folderId, const CloudAnswer &disks);
