#pragma once

#include "cloudserver.h"

#include <QElapsedTimer>
#include <QTcpSocket>
#include <QTimer>

#include <memory>
#include <optional>

// One client of the cloud: its requests are answered in turn. Goes with its socket.
class CloudConnection final : public QObject
{
    Q_OBJECT

public:
    CloudConnection(QTcpSocket *socket, CloudServer::Handler handler);

private:
    bool readHead(); // false: its end is still to come
    void readRequests();
    void awaitBody(qint64 size);
    void answer(const CloudAnswer &answer);
    void send(const CloudAnswer &answer);
    void sendBody();

    QTcpSocket *m_socket;
    CloudServer::Handler m_handler;
    QByteArray m_received; // and not used yet
    std::optional<CloudRequest> m_begun; // its body is still to come
    QTimer m_silence; // in the middle of a request
    qint64 m_awaited = 0; // bytes of a body whose end is still to come
    QElapsedTimer m_awaitedSince;
    bool m_isAnswering = false;
    QByteArray m_range; // that is asked for
    QByteArray m_rangeVersion; // of which it is a part; empty: of any
    CloudAnswer m_answer;
    std::unique_ptr<QIODevice> m_body;
    qint64 m_left = 0; // bytes of the body that aren't sent yet
};
