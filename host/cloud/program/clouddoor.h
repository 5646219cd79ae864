#pragma once

#include <QLocalServer>
#include <QTimer>
#include <QVector>

class QJsonObject;
class QLocalSocket;

// Where clients ask for the cloud: each is told the settings that lead there, and holds the line as long as
// it needs it. Who is told them once more finds something new in the cloud. A moment after the last one has
// gone the cloud ends.
class CloudDoor final : public QObject
{
    Q_OBJECT

public:
    CloudDoor(const QString &socket, const QJsonObject &settings);

    bool isOpen() const { return m_server.isListening(); }
    void greetAgain();

private:
    void receiveAll();

    const QByteArray m_greeting;
    QLocalServer m_server;
    QTimer m_end;
    QVector<QLocalSocket *> m_users;
};
