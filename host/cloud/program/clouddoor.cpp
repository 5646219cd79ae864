#include "clouddoor.h"

#include <QCoreApplication>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLocalSocket>

CloudDoor::CloudDoor(const QString &socket, const QJsonObject &settings)
{
    constexpr int EmptyMs = 3000; // someone may only be coming back
    m_end.setSingleShot(true);
    m_end.setInterval(EmptyMs);
    connect(&m_end, &QTimer::timeout, qApp, &QCoreApplication::quit);
    m_end.start();

    const QByteArray greeting = QJsonDocument(settings).toJson(QJsonDocument::Compact) + '\n';
    connect(&m_server, &QLocalServer::newConnection, this, [this, greeting] { receiveAll(greeting); });
    QLocalServer::removeServer(socket); // left by one that was killed
    if (!m_server.listen(socket))
        qWarning("%s: %s", qPrintable(socket), qPrintable(m_server.errorString()));
}

void CloudDoor::receiveAll(const QByteArray &greeting)
{
    while (QLocalSocket *user = m_server.nextPendingConnection()) {
        ++m_users;
        m_end.stop();
        user->write(greeting);
        connect(user, &QLocalSocket::disconnected, this, [this, user] {
            user->deleteLater();
            if (--m_users == 0)
                m_end.start();
        });
    }
}
