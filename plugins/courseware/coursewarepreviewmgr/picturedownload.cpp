#include "picturedownload.h"

#include "coursewarefiledetail/filedetail.h"

#include <KvoCommon/pictureloader.h>

#include <QDebug>

PictureDownload::PictureDownload(QObject *parent)
    : QObject(parent)
    , m_loader(new PictureLoader(this))
{
    constexpr int RetryMs = 500;
    m_retryTimer.setSingleShot(true);
    m_retryTimer.setInterval(RetryMs);
    connect(&m_retryTimer, &QTimer::timeout, this, [this] { m_downloader->startDownload(); });
}

void PictureDownload::start(const QString &url, Done done)
{
    cancel();
    m_done = std::move(done);
    m_retryCount = 0;
    m_downloader = new FileDownloader(QUrl(url), this);
    connect(m_downloader, &FileDownloader::finished, this, [this] {
        m_loader->loadData(m_downloader->downloadedData(), m_done);
        m_downloader->clearDownloadedData();
    });
    connect(m_downloader, &FileDownloader::error, this, [this, url](int code, const QString &text) {
        constexpr int MostRetries = 3;
        emit tryFailed(code, text, m_retryCount);
        if (m_retryCount++ < MostRetries) {
            m_retryTimer.start();
            return;
        }
        qCritical() << "[ErrorReport]"
                    << "downloader image error :" << withoutQueries(url) << code << text;
        m_done(ScaledPicture());
    });
    m_downloader->startDownload();
}

void PictureDownload::cancel()
{
    m_retryTimer.stop();
    m_loader->cancel();
    if (m_downloader)
        m_downloader->deleteLater(); // silent from now on
}
