/*
 * Reads a board from a file or a URL on a worker thread and reports it with loaded() or failed().
 * Both ways lead to read(), which numbers its requests with m_newest. A new request doesn't stop a
 * read that is running, but the older result is dropped when it comes.
 */
#include "boardloader.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/webproxyerror.h>

#include <QCoreApplication>
#include <QFile>
#include <QFutureWatcher>
#include <QNetworkReply>
#include <QtConcurrent>
#include <QTimer>

namespace {

LoadedBoard prepare(std::optional<EdbFile> file, const QByteArray &version = {})
{
    if (!file)
        return {};
    const auto document = std::make_shared<BoardDocument>();
    for (const BoardEdit &edit : qAsConst(file->edits))
        document->apply(edit);
    // Without a file in the result, read() reports a full board as a failure, like an unreadable
    // one.
    if (document->isFull())
        return {};
    // Qt lets an object be moved only from the thread it lives in, so the worker must do it before
    // it hands the document over.
    document->moveToThread(QCoreApplication::instance()->thread());
    return {std::move(file), document, version};
}

} // namespace

void BoardLoader::loadFile(const QString &path)
{
    m_download.reset();
    read([path] {
        QFile file(path);
        return prepare(file.open(QIODevice::ReadOnly) ? EdbFile::read(file) : std::nullopt);
    });
}

void BoardLoader::loadUrl(const QUrl &url, Reading reading)
{
    // Counts already here, or an earlier read could still report during the download.
    ++m_newest;
    m_download = std::make_unique<FileDownloader>(url);
    if (url.scheme() != QLatin1String("http") && url.scheme() != QLatin1String("https")) {
        // The failure comes after loadUrl() has returned, and not at all if another load replaces
        // the download first.
        QTimer::singleShot(0, m_download.get(), [this] {
            emit failed(WebProxyError::convertGeneralError(QNetworkReply::ProtocolUnknownError, 0));
        });
        return;
    }

    connect(m_download.get(), &FileDownloader::error, this,
        [this](int, const QString &reason) { emit failed(reason); });
    connect(m_download.get(), &FileDownloader::finished, this, [this, reading] {
        // The worker gets its own bytes before the download clears them.
        read([bytes = m_download->downloadedData(), reading] {
            return prepare(reading(bytes), contentVersion(bytes));
        });
        m_download->clearDownloadedData();
    });
    m_download->startDownload();
}

void BoardLoader::read(std::function<LoadedBoard()> read)
{
    auto *watcher = new QFutureWatcher<LoadedBoard>(this);
    connect(watcher, &QFutureWatcherBase::finished, this, [this, watcher, request = ++m_newest] {
        watcher->deleteLater();
        if (request != m_newest)
            return;
        const LoadedBoard board = watcher->result();
        if (board.file)
            emit loaded(board);
        else
            emit failed(qtTrId("ID_Board_CannotRead"));
    });
    watcher->setFuture(QtConcurrent::run(std::move(read)));
}
