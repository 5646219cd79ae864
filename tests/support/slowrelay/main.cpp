// A relay whose members have lines of their own, each with its delay: see tests/support/slowlines.h. SIGUSR1
// tells it that the computer has slept for a night.

#include "slowline.h"

#include <KvoBase/programlock.h>
#include <LinkEngine/classrelay.h>
#include <LinkEngine/relay/endwhenempty.h>

#include <QCoreApplication>
#include <QLocalServer>

#include <csignal>

#include <sys/socket.h>
#include <sys/syscall.h>
#include <unistd.h>

static volatile sig_atomic_t s_sleptSeconds = 0;

// In place of the system's own function.
extern "C" int clock_gettime(clockid_t clock, timespec *time) noexcept
{
    const long result = syscall(SYS_clock_gettime, clock, time);
    if (clock == CLOCK_BOOTTIME)
        time->tv_sec += s_sleptSeconds;
    return int(result);
}

namespace {

class Server final : public QLocalServer
{
public:
    Server(ClassRelay &relay, EndWhenEmpty &end)
        : m_relay(relay)
        , m_end(end)
    { }

protected:
    void incomingConnection(quintptr descriptor) override
    {
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
            return;
        m_end.openDoor();
        m_relay.addConnection(ends[0]);
        new SlowLine(int(descriptor), ends[1], this);
    }

private:
    ClassRelay &m_relay;
    EndWhenEmpty &m_end;
};

} // namespace

int main(int argc, char *argv[])
{
    const QCoreApplication application(argc, argv);
    if (argc != 2)
        return 2;
    const QString address = QString::fromLocal8Bit(argv[1]);
    const ProgramLock lock(address + QStringLiteral(".lock"));
    if (!lock.isHeld())
        return 0;

    signal(SIGUSR1, [](int) { s_sleptSeconds = 16 * 60 * 60; });
    ClassRelay relay;
    EndWhenEmpty end(relay, address);
    Server server(relay, end);
    QLocalServer::removeServer(address);
    if (!server.listen(address))
        return 1;
    return QCoreApplication::exec();
}
