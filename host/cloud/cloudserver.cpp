/*
 * Listens on this computer's loopback address and lets each connection of this user ask
 * answerTo(). The listener and its sockets live on m_thread, while other threads may set answers
 * and read requests, so m_mutex guards what both sides touch. answerTo() first looks for answers
 * set for the path, then asks the handler.
 */
#include "cloudserver.h"

#include "cloudconnection.h"
#include "otherend.h"

#include <QTcpServer>

// A process may have only so many files open, and each answer may need one, too. At its limit a server never
// listens again.
constexpr int MostConnections = 400;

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
    // With the listener as context, this runs on its thread once it has moved there.
    QObject::connect(listener, &QTcpServer::newConnection, listener, [listener, answer] {
        while (QTcpSocket *socket = listener->nextPendingConnection()) {
            if (isOfThisUser(*socket))
                new CloudConnection(socket, answer);
            else
                delete socket;
        }
        // Sockets are children of the listener in order of arrival, so the first is the oldest.
        const auto connections = listener->findChildren<QTcpSocket *>(QString(), Qt::FindDirectChildrenOnly);
        if (connections.size() > MostConnections)
            delete connections.first();
    });
    QObject::connect(&m_thread, &QThread::finished, listener, &QObject::deleteLater);
    // All is set up before the move, as afterwards the listener belongs to the other thread.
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
    // Held also while the handler runs, which therefore must not call the methods here that lock:
    // the mutex isn't recursive.
    const QMutexLocker locker(&m_mutex);
    if (m_remembers)
        m_requests += request;

    const auto answers = m_answers.find(request.path);
    if (answers == m_answers.end())
        return m_handler ? m_handler(request) : CloudAnswer::notFound();
    // Of answers A and B the first request takes A, and all later ones get B, which stays.
    return answers->size() > 1 ? answers->takeFirst() : answers->value(0, CloudAnswer::notFound());
}
