#pragma once

#include <QObject>

// A user may be in the class with several clients; one of them has his microphone
// (Model::getCurrentMicDeviceClientID).
class OtherDeviceHardwareMgrImplement final : public QObject
{
    Q_OBJECT

public:
    static OtherDeviceHardwareMgrImplement *getInstance();

signals:
    void signalCurrentMicDeviceClientChange(quint64 userId, uchar clientID);
};
