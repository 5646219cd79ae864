#pragma once

#include "kvoavplayererror.h"

#include <QObject>
#include <QUrl>

class FileDownloader;

// Makes an encrypted stream ready for the decoder: its playlist with the key in it, as an address that holds
// them both. So they are in memory only; never log it.
class EncryptedPlaylist final : public QObject
{
    Q_OBJECT

public:
    // token: the key of the stream, encrypted for the private key, as base64.
    EncryptedPlaylist(const QUrl &playlist, const QByteArray &privateKey, const QByteArray &token);

signals:
    void ready(const QString &address);
    void failed(emPlayError error, const QString &text);

private:
    void onDownloaded();

    const QUrl m_url;
    const QByteArray m_key;
    FileDownloader *m_download;
};
