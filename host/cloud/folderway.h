#pragma once

#include "cloudmessages.h"

// Answers which way leads to a folder. disks: the answer that lists all folders.
CloudAnswer wayToFolder(const CloudRequest &request, const CloudAnswer &disks);
