#pragma once

#include <KvoUtils/filedownloader.h>

#include <QObject>
#include <QPointer>
#include <QTimer>

#include <functional>

class PictureLoader;
class ScaledPicture;

// Brings one picture from the cloud, ready to be shown. What can't be loaded is tried four times.
class PictureDownload final : public QObject
{
    Q_OBJECT

public:
    explicit PictureDownload(QObject *parent);

    // A null picture: there is none. Only the newest request is answered, and never inside this call.
    using Done = std::function<void(const ScaledPicture &)>;
    void start(const QString &url, Done done);
    void cancel();

signals:
    void tryFailed(int code, const QString &text, int retryCount);

private:
    QPointer<FileDownloader> m_downloader;
    PictureLoader *m_loader;
    Done m_done;
    QTimer m_retryTimer;
    int m_retryCount = 0;
};
