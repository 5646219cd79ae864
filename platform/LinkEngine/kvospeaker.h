#pragma once

#include <QObject>

#include <memory>

// Tells when sound begins to come out of another device. This client plays on the system's default device, so
// it is systemDefaultDeviceChanged() that speaks, also when a device is unplugged.
class KvoSpeaker final : public QObject
{
    Q_OBJECT

public:
    explicit KvoSpeaker(QObject *parent = nullptr);
    ~KvoSpeaker() override;

signals:
    // For a client that lets the user choose.
    void currentDeviceChanged(const QString &device, bool available);
    void systemDefaultDeviceChanged(QString before, QString now);

private:
    class Server;

    void setDefaultDevice(const QString &device);

    QString m_defaultDevice; // null until the sound server has answered; empty: none
    std::unique_ptr<Server> m_server;
};
