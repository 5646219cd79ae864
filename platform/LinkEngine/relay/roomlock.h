#pragma once

#include <QString>

// Keeps the relay of a room single. The system frees the lock however its process ends.
class RoomLock final
{
    Q_DISABLE_COPY(RoomLock)

public:
    explicit RoomLock(const QString &path);
    ~RoomLock();

    bool isHeld() const { return m_descriptor >= 0; }

private:
    const QByteArray m_path;
    int m_descriptor = -1;
};
