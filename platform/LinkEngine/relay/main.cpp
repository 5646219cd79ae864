#include "classjournal.h"
#include "classrelay.h"
#include "endwhenempty.h"

#include <KvoBase/programlock.h>

#include <QCoreApplication>
#include <QFileInfo>
#include <QLocalServer>
#include <QSocketNotifier>

#include <csignal>
#include <cstdio>

#include <sys/signalfd.h>
#include <unistd.h>

namespace {

class RelayServer final : public QLocalServer
{
public:
    RelayServer(ClassRelay &relay, EndWhenEmpty &end)
        : m_relay(relay)
        , m_end(end)
    { }

protected:
    void incomingConnection(quintptr descriptor) override
    {
        m_end.openDoor();
        m_relay.addConnection(int(descriptor));
    }

private:
    ClassRelay &m_relay;
    EndWhenEmpty &m_end;
};

// In place of the end of this program. For all its threads, so it comes before them.
int catchTermination()
{
    sigset_t mask;
    sigemptyset(&mask);
    sigaddset(&mask, SIGTERM);
    sigprocmask(SIG_BLOCK, &mask, nullptr);
    return signalfd(-1, &mask, SFD_CLOEXEC);
}

} // namespace

// Started by the first member of a class, with the path of the socket on which the others come in.
int main(int argc, char *argv[])
{
    // Whoever started the member may wait for the ends of its pipes.
    close_range(STDERR_FILENO + 1, ~0U, 0);

    signal(SIGPIPE, SIG_IGN); // the member may end before its class, and its stderr with it
    const int termination = catchTermination();

    const QCoreApplication application(argc, argv);
    qSetMessagePattern(QStringLiteral("%{time hh:mm:ss.zzz} [relay] %{message}"));
    if (argc != 2) {
        fprintf(stderr, "usage: quarnel-relay SOCKET\n");
        return 2;
    }
    const QString address = QString::fromLocal8Bit(argv[1]);

    const ProgramLock lock(address + QStringLiteral(".lock"));
    if (!lock.isHeld())
        return 0; // the class has its relay

    ClassRelay relay;
    const QString journal = ClassJournal::pathOf(QFileInfo(address).fileName());
    const ProgramLock journalLock(
        journal + QStringLiteral(".lock")); // another computer may have the same home
    if (journalLock.isHeld())
        relay.keepMemoryIn(journal);
    EndWhenEmpty end(relay, address);
    RelayServer server(relay, end);
    QLocalServer::removeServer(address); // left by one that was killed
    if (!server.listen(address)) {
        fprintf(stderr, "%s: %s\n", argv[1], qPrintable(server.errorString()));
        return 1;
    }

    QSocketNotifier terminated(termination, QSocketNotifier::Read);
    QObject::connect(&terminated, &QSocketNotifier::activated, &end, [&] {
        signalfd_siginfo signal;
        if (read(termination, &signal, sizeof(signal)) == sizeof(signal))
            end.endInOrder();
    });
    return QCoreApplication::exec();
}
