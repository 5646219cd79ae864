#pragma once

#include "filekey.h"

#include <functional>

bool belongsToRecentlyOpened(const FileKey &key);

// Puts the file on the user's list of recently opened ones; the cloud-disk views reload. then: after the
// answer, whatever it says. With a guard neither happens once that is gone.
void reportRecentOpen(const FileKey &key, quint64 permissions = 0, QObject *guard = nullptr,
    const std::function<void()> &then = nullptr);
