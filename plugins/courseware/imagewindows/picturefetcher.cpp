/*
 * Brings pictures from the web host into a local folder and reads the board data that such a file
 * can hold. Both jobs run in the background and end in a callback. One job counts at a time:
 * starting another, or cancel(), drops the one before, and its callback is not called.
 */
#include "picturefetcher.h"

#include "common/textid.h"
#include "coursewarefiledetail/filedetail.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/webproxyerror.h>
#include <KvoBase/wholefile.h>
#include <KvoCommon/picturefiles.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoPainter/edbfile.h>
#include <KvoUtils/multiplefiledownloader.h>

#include <QDebug>
#include <QFile>
#include <QFutureWatcher>
#include <QtConcurrent>

QString PictureFetcher::localPath(const QString &serverPath)
{
    return serverPath.isEmpty()
        ? QString()
        : PictureFiles::filesDir() + QLatin1Char('/') + PictureFiles::fileName(serverPath);
}

void PictureFetcher::fetch(const QStringList &serverPaths, std::function<void(const QString &error)> done)
{
    cancel();
    m_downloader = new MultipleFileDownloader(2, this);
    const QString server = KvoEngine::CoreEngine::instance()->webHost();
    for (const QString &path : serverPaths) {
        const QString file = localPath(path);
        // Empty paths and files that are already there add no download.
        if (!file.isEmpty() && !QFile::exists(file))
            m_downloader->appendPayload(KvoBaseUtils::urlSplicing({server, path}), file);
    }
    m_downloader->setNoMoreFiles(true);

    const auto end = [this, done = std::move(done)](const QString &error) {
        // Comes before done(), so that the callback can start the next fetch without losing it
        // here. It also disconnects the downloader, so a second error is not reported.
        cancel();
        done(error);
    };
    connect(m_downloader, &MultipleFileDownloader::sigFinished, this, [end] { end(QString()); });
    connect(m_downloader, &MultipleFileDownloader::sigError, this,
        [this, end](int code, const QString &text, const QString &url) {
            qWarning() << "[ErrorReport]" << m_failure << code << text << withoutQueries(url);
            end(WebProxyError::networkErrorToString(code, trId("ID_DownloadImageError")));
        });
    m_downloader->start();
}

void PictureFetcher::readBoard(const QString &serverPath, std::function<void(const QByteArray &edb)> done)
{
    cancel();
    auto *watcher = new QFutureWatcher<QByteArray>(this);
    m_reader = watcher;
    connect(watcher, &QFutureWatcherBase::finished, this, [this, watcher, done = std::move(done)] {
        watcher->deleteLater();
        // Reading can't be stopped. A reader that cancel() or a newer one has replaced still
        // finishes, but its result is dropped.
        if (watcher == m_reader)
            done(watcher->result());
    });
    watcher->setFuture(QtConcurrent::run(&PictureFetcher::readBoardFile, localPath(serverPath)));
}

QByteArray PictureFetcher::readBoardFile(const QString &localPath)
{
    constexpr int MostBytes = 8 * 1024 * 1024;
    const QByteArray file = localPath.isEmpty() ? QByteArray() : WholeFile::read(localPath);
    const int start = file.indexOf(EdbFile::Signature);
    // With the signature at 1000 in a file of 5000 bytes, the last 4000 are returned. The limit
    // counts from the signature, not from the start of the file.
    return start >= 0 && file.size() - start <= MostBytes ? file.mid(start) : QByteArray();
}

void PictureFetcher::cancel()
{
    m_reader = nullptr;
    if (!m_downloader)
        return;
    m_downloader->disconnect(this);
    m_downloader->abortAll();
    // Not deleted at once, since cancel() also runs inside the downloader's own signals.
    m_downloader->deleteLater();
    m_downloader = nullptr;
}
