#pragma once

#include <QObject>

// Tells when sound begins to come out of another device.
class KvoSpeaker final : public QObject
{
    Q_OBJECT

public:
    explicit KvoSpeaker(QObject *parent = nullptr);
    ~KvoSpeaker() override;

signals:
    void currentDeviceChanged(const QString &device, bool available);
    void systemDefaultDeviceChanged(QString before, QString now);
};
