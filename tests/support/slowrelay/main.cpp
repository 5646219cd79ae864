// A relay whose members have lines of their own, each with its delay: see tests/support/slowlines.h.

#include "slowline.h"

#include <KvoBase/programlock.h>
#include <LinkEngine/classrelay.h>
#include <LinkEngine/relay/endwhenempty.h>

#include <QCoreApplication>
#include <QLocalServer>

#include <sys/socket.h>

namespace {

class Server final : public QLocalServer
{
public:
    explicit Server(ClassRelay &relay)
        : m_relay(relay)
    { }

protected:
    void incomingConnection(quintptr descriptor) override
    {
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
            return;
        m_relay.addConnection(ends[0]);
        new SlowLine(int(descriptor), ends[1], this);
    }

private:
    ClassRelay &m_relay;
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

    ClassRelay relay;
    Server server(relay);
    QLocalServer::removeServer(address);
    if (!server.listen(address))
        return 1;
    EndWhenEmpty end(relay, address);
    return QCoreApplication::exec();
}
