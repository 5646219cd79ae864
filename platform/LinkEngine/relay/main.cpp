#include "classjournal.h"
#include "classrelay.h"
#include "endwhenempty.h"

#include <KvoBase/programlock.h>

#include <QCoreApplication>
#include <QFileInfo>
#include <QLocalServer>

#include <csignal>
#include <cstdio>

#include <unistd.h>

namespace {

class RelayServer final : public QLocalServer
{
public:
    explicit RelayServer(ClassRelay &relay)
        : m_relay(relay)
    { }

protected:
    void incomingConnection(quintptr descriptor) override { m_relay.addConnection(int(descriptor)); }

private:
    ClassRelay &m_relay;
};

} // namespace

// Started by the first member of a class, with the path of the socket on which the others come in.
int main(int argc, char *argv[])
{
    // Whoever started the member may wait for the ends of its pipes.
    close_range(STDERR_FILENO + 1, ~0U, 0);

    signal(SIGPIPE, SIG_IGN); // the member may end before its class, and its stderr with it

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
    RelayServer server(relay);
    QLocalServer::removeServer(address); // left by one that was killed
    if (!server.listen(address)) {
        fprintf(stderr, "%s: %s\n", argv[1], qPrintable(server.errorString()));
        return 1;
    }

    const EndWhenEmpty end(relay, address);
    return QCoreApplication::exec();
}
