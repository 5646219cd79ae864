#pragma once

#include <QString>

// Keeps a program single that serves several members. The system frees the lock however its process ends.
class ProgramLock final
{
    Q_DISABLE_COPY(ProgramLock)

public:
    explicit ProgramLock(const QString &path);
    ~ProgramLock();

    bool isHeld() const { return m_descriptor >= 0; }
    bool isTaken() const { return m_isTaken; } // by another process; else there is no lock to be had

private:
    const QByteArray m_path;
    int m_descriptor = -1;
    bool m_isTaken = false;
};
