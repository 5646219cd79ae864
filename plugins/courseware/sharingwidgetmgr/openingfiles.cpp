#include "openingfiles.h"

#include "windowstack.h"

#include <QSet>

#include <algorithm>

bool OpeningFiles::isWaitedFor(const QString &waitingId) const
{
    return std::any_of(
        m_files.begin(), m_files.end(), [&](const File &file) { return file.waitingId == waitingId; });
}

bool OpeningFiles::isOnItsWay(const QString &windowId) const
{
    return std::any_of(m_files.begin(), m_files.end(),
        [&](const File &file) { return file.takesWindow && file.windowId == windowId; });
}

int OpeningFiles::newWindows(const WindowStack &open) const
{
    QSet<QString> ids; // somebody may have clicked twice
    for (const File &file : m_files) {
        if (file.takesWindow && !open.find(file.windowId))
            ids.insert(file.windowId);
    }
    return ids.size();
}
