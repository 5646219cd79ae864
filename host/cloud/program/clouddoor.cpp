/*
 * Keeps the cloud running as long as somebody is connected to its local socket. Each connection
 * gets the settings as one line of JSON, and again whenever greetAgain() is called. The timer that
 * quits the application runs from the start, so a cloud that nobody reaches ends too.
 */
#include "clouddoor.h"

#include <QCoreApplication>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLocalSocket>

CloudDoor::CloudDoor(const QString &socket, const QJsonObject &settings)
    : m_greeting(QJsonDocument(settings).toJson(QJsonDocument::Compact) + '\n')
{
    constexpr int EmptyMs = 3000; // someone may only be coming back
    m_end.setSingleShot(true);
    m_end.setInterval(EmptyMs);
    connect(&m_end, &QTimer::timeout, qApp, &QCoreApplication::quit);
    m_end.start();

    connect(&m_server, &QLocalServer::newConnection, this, &CloudDoor::receiveAll);
    QLocalServer::removeServer(socket); // left by one that was killed
    if (!m_server.listen(socket))
        qWarning("%s: %s", qPrintable(socket), qPrintable(m_server.errorString()));
}

void CloudDoor::greetAgain()
{
    for (QLocalSocket *user : qAsConst(m_users))
        user->write(m_greeting);
}

void CloudDoor::receiveAll()
{
    // One signal may stand for several waiting connections, so all are taken.
    while (QLocalSocket *user = m_server.nextPendingConnection()) {
        m_users += user;
        m_end.stop();
        user->write(m_greeting);
        connect(user, &QLocalSocket::disconnected, this, [this, user] {
            user->deleteLater();
            m_users.removeOne(user);
            if (m_users.isEmpty())
                m_end.start();
        });
    }
}
