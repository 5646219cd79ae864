#pragma once

#include "kvoavplayererror.h"

#include <QObject>
#include <QUrl>

class FileDownloader;

// An encrypted stream for the decoder: its playlist with the key in it. Both are in memory only, in a file that
// has no name and goes with this object.
class EncryptedPlaylist final : public QObject
{
    Q_OBJECT

public:
    // token: the key of the stream, encrypted for the private key, as base64.
    EncryptedPlaylist(const QUrl &playlist, const QByteArray &privateKey, const QByteArray &token);
    ~EncryptedPlaylist() override;

signals:
    void ready(const QString &path);
    void failed(emPlayError error, const QString &text);

private:
    void onDownloaded();

    const QUrl m_url;
    const QByteArray m_key;
    FileDownloader *m_download;
    int m_file = -1;
};
