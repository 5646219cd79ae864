#include "cloudserver.h"

#include "cloudconnection.h"

#include <KvoBase/wholefile.h>

#include <QTcpServer>
#include <QtEndian>

#include <unistd.h>

// A process may have only so many files open, and each answer may need one, too. At its limit a server never
// listens again.
constexpr int MostConnections = 400;

// Everybody who is signed in on this computer reaches 127.0.0.1. The system's list of connections names the
// user of each end: "… 0100007F:B2A4 0100007F:2058 01 00000000:00000000 00:00000000 00000000 1000 …".
static bool isOfThisUser(const QTcpSocket &socket)
{
    const auto end = [](const QHostAddress &address, quint16 port) {
        return QStringLiteral("%1:%2")
            .arg(qToBigEndian(address.toIPv4Address()), 8, 16, QLatin1Char('0'))
            .arg(port, 4, 16, QLatin1Char('0'))
            .toUpper()
            .toLatin1();
    };
    const QByteArray here = end(socket.localAddress(), socket.localPort());
    const QByteArray there = end(socket.peerAddress(), socket.peerPort());
    constexpr int There = 1, Here = 2, User = 7, File = 9;
    for (const char *list : {"/proc/net/tcp", "/proc/net/tcp6"}) {
        for (const QByteArray &line : WholeFile::read(QLatin1String(list)).split('\n')) {
            const QByteArrayList parts = line.simplified().split(' ');
            if (parts.value(There).endsWith(there) && parts.value(Here).endsWith(here))
                return parts.value(User).toUInt() == geteuid()
                    && parts.value(File) != "0"; // 0: it has closed
        }
    }
    return false;
}

CloudServer::CloudServer(quint16 port)
{
    const auto listener = new QTcpServer;
    if (!listener->listen(QHostAddress::LocalHost, port)) {
        qWarning() << "The cloud can't listen on port" << port << ":" << listener->errorString();
        delete listener;
        return;
    }
    m_port = listener->serverPort();

    const auto answer = [this](const CloudRequest &request) { return answerTo(request); };
    QObject::connect(listener, &QTcpServer::newConnection, listener, [listener, answer] {
        while (QTcpSocket *socket = listener->nextPendingConnection()) {
            if (isOfThisUser(*socket))
                new CloudConnection(socket, answer);
            else
                delete socket;
        }
        const auto connections = listener->findChildren<QTcpSocket *>(QString(), Qt::FindDirectChildrenOnly);
        if (connections.size() > MostConnections)
            delete connections.first();
    });
    QObject::connect(&m_thread, &QThread::finished, listener, &QObject::deleteLater);
    listener->moveToThread(&m_thread);
    m_thread.start();
}

CloudServer::~CloudServer()
{
    m_thread.quit();
    m_thread.wait();
}

QString CloudServer::address() const
{
    return QStringLiteral("http://127.0.0.1:%1").arg(m_port);
}

void CloudServer::setAnswers(const QString &path, const QVector<CloudAnswer> &answers)
{
    const QMutexLocker locker(&m_mutex);
    m_answers.insert(path, answers);
}

void CloudServer::forgetRequests()
{
    const QMutexLocker locker(&m_mutex);
    m_remembers = false;
}

void CloudServer::setHandler(const Handler &handler)
{
    const QMutexLocker locker(&m_mutex);
    m_handler = handler;
}

QVector<CloudRequest> CloudServer::requests() const
{
    const QMutexLocker locker(&m_mutex);
    return m_requests;
}

QVector<CloudRequest> CloudServer::requests(const QString &path) const
{
    QVector<CloudRequest> found = requests();
    const auto isOther = [&path](const CloudRequest &request) { return request.path != path; };
    found.erase(std::remove_if(found.begin(), found.end(), isOther), found.end());
    return found;
}

CloudAnswer CloudServer::answerTo(const CloudRequest &request)
{
    const QMutexLocker locker(&m_mutex);
    if (m_remembers)
        m_requests += request;

    const auto answers = m_answers.find(request.path);
    if (answers == m_answers.end())
        return m_handler ? m_handler(request) : CloudAnswer::notFound();
    return answers->size() > 1 ? answers->takeFirst() : answers->value(0, CloudAnswer::notFound());
}
