/*
 * Works off a queue of address and path pairs with at most m_atOnce downloaders. Each finished one
 * leads back to fetchNext(), which refills the free places and reports the end once nothing waits
 * or runs and the list is declared complete. setNoMoreFiles(true) therefore belongs before the
 * last file ends, as it makes no check itself.
 */
#include "multiplefiledownloader.h"

#include "filedownloader.h"

MultipleFileDownloader::MultipleFileDownloader(int atOnce, QObject *parent)
    : QObject(parent)
    , m_atOnce(qMax(1, atOnce))
{ }

void MultipleFileDownloader::appendPayload(const QString &url, const QString &localPath)
{
    m_waiting.enqueue({url, localPath});
    if (m_isStarted)
        fetchNext();
}

void MultipleFileDownloader::start()
{
    m_isStarted = true;
    // Queued, so that even an empty list reports its end after this call has returned.
    QMetaObject::invokeMethod(this, &MultipleFileDownloader::fetchNext, Qt::QueuedConnection);
}

void MultipleFileDownloader::abortAll()
{
    m_hasEnded = true;
    m_waiting.clear();
    // Not deleted at once: this also runs inside the error signal of one of them.
    for (FileDownloader *downloader : qAsConst(m_running))
        downloader->deleteLater();
    m_running.clear();
}

void MultipleFileDownloader::fetchNext()
{
    // Also stops a queued start, or a late finish of a downloader that abortAll() has given up.
    if (m_hasEnded)
        return;
    while (!m_waiting.isEmpty() && m_running.size() < m_atOnce) {
        const auto [url, localPath] = m_waiting.dequeue();
        fetch(url, localPath);
    }
    if (m_running.isEmpty() && m_isComplete) {
        m_hasEnded = true;
        emit sigFinished();
    }
}

void MultipleFileDownloader::fetch(const QString &url, const QString &localPath)
{
    auto *downloader = new FileDownloader(QUrl(url), this);
    downloader->setFileLocation(localPath);
    connect(downloader, &FileDownloader::finished, this, [this, downloader] {
        m_running.removeOne(downloader);
        downloader->deleteLater();
        fetchNext();
    });
    connect(downloader, &FileDownloader::error, this, [this, url](int code, const QString &text) {
        abortAll();
        emit sigError(code, text, url);
    });
    m_running.append(downloader);
    downloader->startDownload();
}
