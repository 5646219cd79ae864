#pragma once

#include "kvoairplayersenderconnectioninfo.h"

#include <QObject>
#include <QTcpServer>

#include <functional>

class CastingDevice;
class CastSocket;
struct CastGreeting;

// Lets devices in that know the mirror code.
class CastReceiver final : public QObject
{
    Q_OBJECT

public:
    explicit CastReceiver(QObject *parent = nullptr);

    bool start(); // with a new code; false: no port is free
    void stop();
    void dismissDevices();
    bool isRunning() const { return m_server.isListening(); }
    quint16 port() const { return m_server.serverPort(); }
    const QString &code() const { return m_code; } // 8 characters

    // Asked for each device with the right code; answers whenever it likes, at once too. The guest is gone
    // once the device has given up. Without one all may.
    using Answer = std::function<void(bool allowed)>;
    using Permission = std::function<void(const QString &name, QObject *guest, Answer answer)>;
    void setPermission(Permission permission) { m_permission = std::move(permission); }

signals:
    void deviceCame(CastingDevice *device); // the receiver's child, until it leaves

private:
    void welcome(CastSocket *socket);
    void admit(CastSocket *socket, const CastGreeting &greeting);

    QTcpServer m_server;
    QString m_code;
    Permission m_permission;
};
