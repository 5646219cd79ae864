#pragma once

#include <QLocalServer>
#include <QTimer>

class QJsonObject;

// Where clients ask for the cloud: each is told the settings that lead there, and holds the line as long as
// it needs it. A moment after the last one has gone the cloud ends.
class CloudDoor final : public QObject
{
    Q_OBJECT

public:
    CloudDoor(const QString &socket, const QJsonObject &settings);

    bool isOpen() const { return m_server.isListening(); }

private:
    void receiveAll(const QByteArray &greeting);

    QLocalServer m_server;
    QTimer m_end;
    int m_users = 0;
};
