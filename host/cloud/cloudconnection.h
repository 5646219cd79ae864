#pragma once

#include "cloudserver.h"

#include <QTcpSocket>

// One client of the cloud: its requests are answered in turn. Goes with its socket.
class CloudConnection final : public QObject
{
    Q_OBJECT

public:
    CloudConnection(QTcpSocket *socket, CloudServer::Handler handler);

private:
    void readRequests();
    void send(CloudAnswer answer, const QByteArray &range);
    void sendBody(const QByteArray &body, const CloudAnswer &answer);

    QTcpSocket *m_socket;
    CloudServer::Handler m_handler;
    QByteArray m_received;
    bool m_isAnswering = false;
};
