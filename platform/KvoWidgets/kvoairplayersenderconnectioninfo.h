#pragma once

#include <QMetaType>
#include <QString>

// A device that casts its screen to this computer.
struct KvoAirPlayerSenderConnectionInfo
{
    QString senderTag; // where it is, for the log
    QString name; // "AppleDevice" or "DlnaDevice" when it has said none
    QString uuid;
    qint32 type = -1; // 0 the client's own app, 1 an Apple device, 2 a video app
};
Q_DECLARE_METATYPE(KvoAirPlayerSenderConnectionInfo)
