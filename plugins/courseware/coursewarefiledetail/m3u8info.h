#pragma once

#include <QByteArray>
#include <QMetaType>
#include <QString>

// What the media player needs for an encrypted HLS video. Travels in a QVariant; the private key is never
// logged.
struct M3u8Info
{
    QString fileUrl; // the encrypted playlist
    QString publicKey;
    QByteArray privateKey;
    QByteArray token;
    QByteArray auth;
};

Q_DECLARE_METATYPE(M3u8Info)
