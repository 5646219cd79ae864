#include "programlock.h"

#include <QFile>

#include <cerrno>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// The last holder may have removed the file while we waited for it: then our lock keeps nobody out.
bool isStillThere(int descriptor, const char *path)
{
    struct stat locked;
    struct stat found;
    return fstat(descriptor, &locked) == 0 && stat(path, &found) == 0 && locked.st_ino == found.st_ino;
}

} // namespace

ProgramLock::ProgramLock(const QString &path)
    : m_path(QFile::encodeName(path))
{
    while (!isHeld()) {
        const int descriptor = open(m_path, O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        if (descriptor < 0)
            return;
        if (flock(descriptor, LOCK_EX | LOCK_NB) != 0) {
            m_isTaken = errno == EWOULDBLOCK;
            close(descriptor);
            return;
        }
        if (isStillThere(descriptor, m_path))
            m_descriptor = descriptor;
        else
            close(descriptor);
    }
}

ProgramLock::~ProgramLock()
{
    if (!isHeld())
        return;
    unlink(m_path);
    close(m_descriptor);
}
