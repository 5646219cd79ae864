/*
 * Runs one network transfer at a time for its object and collects the bytes in memory or hands
 * them to a disk thread that fills a QSaveFile. startDownload() clears away the last run, prepares
 * the target and wires up the reply; onReadyRead() then moves bytes, and onFinished() decides
 * between an error, a commit and finished(). While m_disk is set a write is under way: reading
 * pauses and goes on from onWritten(). Both endings, fail() and onSaved(), pass through stop()
 * before they emit.
 */
#include "filedownloader.h"

#include <KvoBase/diskthread.h>
#include <KvoBase/webaccess.h>
#include <KvoBase/webproxyerror.h>
#include <KvoBase/wholefile.h>

#include <QFileInfo>
#include <QNetworkReply>
#include <QtConcurrent>

#include <utility>

namespace {

constexpr qint64 SpeedReportMs = 500;
constexpr int TurnsPerSecond = 10;
constexpr qint64 MostInMemory = 256 * 1024 * 1024; // some servers never end
constexpr qint64 WrittenAtOnce = 4 * 1024 * 1024; // more waits at the server

} // namespace

FileDownloader::FileDownloader(QObject *parent, const QSet<QString> &)
    : QObject(parent)
{
    connect(&m_turns, &QTimer::timeout, this, &FileDownloader::onReadyRead);
}

FileDownloader::FileDownloader(const QUrl &url, QObject *parent)
    : FileDownloader(parent)
{
    m_url = url;
}

FileDownloader::~FileDownloader()
{
    stop();
}

void FileDownloader::fetch(const QUrl &url, QObject *context, const OnData &onData, const OnError &onError)
{
    auto *downloader = new FileDownloader(url, context);
    connect(downloader, &FileDownloader::finished, context, [downloader, onData] {
        downloader->deleteLater();
        onData(downloader->downloadedData());
    });
    connect(
        downloader, &FileDownloader::error, context, [downloader, onError](int code, const QString &text) {
            downloader->deleteLater();
            if (onError)
                onError(code, text);
        });
    downloader->startDownload();
}

void FileDownloader::setTargetUrl(const QUrl &url)
{
    // The kept beginning belongs to the old address; joined to the rest of another file it would
    // give a mixture.
    if (url != m_url)
        m_brokenOff.clear();
    m_url = url;
}

void FileDownloader::startDownload()
{
    stop();
    // Taking the beginning also empties m_brokenOff, so it serves one attempt. The counters start
    // at its size, and speed therefore counts new bytes alone.
    m_data = std::exchange(m_brokenOff, {});
    m_before = m_received = m_reportedBytes = m_data.size();
    m_sinceReport.start();
    if (!m_location.isEmpty()) {
        m_file = std::make_shared<QSaveFile>(m_location);
        // NewOnly fails if a file is there already, so the flag is set just for a placeholder made
        // here, and stop() won't remove an older file.
        m_isPlaceKept = m_keepsPlace && QFile(m_location).open(QIODevice::WriteOnly | QIODevice::NewOnly);
    }

    if (m_before > 0)
        m_reply = WebAccess::getRest(m_url, m_before, m_version);
    else
        m_reply = m_serverPacks ? WebAccess::get(m_url, WebAccess::MayBePacked)
                                : WebAccess::get(m_url, WebAccess::Unpacked, m_isKept);
    connect(m_reply, &QNetworkReply::metaDataChanged, this, &FileDownloader::onLengthKnown);
    if (m_limit > 0) {
        // A limit of 1,000,000 bytes a second gives a buffer of 100,000, emptied every 100 ms. At
        // least 1, because Qt takes a buffer size of 0 as unlimited.
        m_reply->setReadBufferSize(
            qMax<qint64>(1, m_limit / TurnsPerSecond)); // while it is full, nothing comes
        m_turns.start(1000 / TurnsPerSecond);
        connect(m_reply, &QNetworkReply::finished, this, &FileDownloader::onReadyRead); // what is left
    } else {
        m_reply->setReadBufferSize(m_file ? WrittenAtOnce : 0);
        connect(m_reply, &QNetworkReply::readyRead, this, &FileDownloader::onReadyRead);
    }
    // A listener may end the transfer or this object: one connection for each signal stops the rest in time.
    connect(m_reply, &QNetworkReply::downloadProgress, this, [this] {
        if (m_sinceReport.elapsed() >= SpeedReportMs)
            reportSpeed();
    });
    // The reply counts from its own start. With 1000 bytes held from before, 500 of 4000 is passed
    // on as 1500 of 5000.
    connect(m_reply, &QNetworkReply::downloadProgress, this, [this](qint64 received, qint64 total) {
        emit progress(m_before + received, total > 0 ? m_before + total : 0);
    });
    connect(m_reply, &QNetworkReply::finished, this, &FileDownloader::reportSpeed);
    connect(m_reply, &QNetworkReply::finished, this, &FileDownloader::onFinished);
}

void FileDownloader::deleteLater()
{
    // Deletion waits for the event loop, and the transfer could still send signals until then; so
    // it is stopped at once. QObject's slot isn't virtual: a call through a QObject pointer skips
    // this.
    stop();
    QObject::deleteLater();
}

void FileDownloader::onLengthKnown()
{
    const int status = m_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (status / 100 == 3)
        return; // the file lies elsewhere
    // The server has packed the file although it was asked not to. The transfer starts again and
    // accepts that; the flag stays set, which keeps this from repeating.
    if (!m_serverPacks && m_reply->hasRawHeader("Content-Encoding")) {
        m_serverPacks = true;
        startDownload();
        return;
    }
    // With 1000 bytes held, the answer must begin with "bytes 1000-". Otherwise the body isn't the
    // rest that was asked for, and what is held must go before the first new byte is appended.
    const QByteArray rest = "bytes " + QByteArray::number(m_before) + '-';
    if (m_before > 0 && !m_reply->rawHeader("Content-Range").startsWith(rest)) {
        m_data.clear(); // there is another version
        m_before = m_received = m_reportedBytes = 0;
    }
    m_version = m_reply->rawHeader("ETag");
    const QVariant length = m_reply->header(QNetworkRequest::ContentLengthHeader);
    if (length.isValid())
        emit contentLengthChanged(m_before + length.toLongLong());
}

void FileDownloader::onReadyRead()
{
    // One write at a time keeps the bytes in order. Unread ones stay in the reply, whose full
    // buffer holds the server back.
    if (m_disk)
        return; // what has come meanwhile follows
    const QByteArray bytes = m_reply->readAll();
    m_received += bytes.size();
    if (m_file && !bytes.isEmpty())
        writeToDisk([bytes](QSaveFile &file) { return file.write(bytes) == bytes.size(); },
            &FileDownloader::onWritten);
    else if (!m_file && m_received <= MostInMemory)
        m_data += bytes;
    else if (!m_file)
        fail(QNetworkReply::UnknownContentError,
            WebProxyError::convertGeneralError(QNetworkReply::UnknownContentError, 0));
}

void FileDownloader::onWritten()
{
    if (m_reply->isFinished())
        onFinished();
    else if (!m_turns.isActive())
        onReadyRead();
}

// With a file this can run several times: it starts a write of what is left and returns, and
// onWritten() calls it again. Once nothing is left to read, m_disk stays null and the result is
// judged.
void FileDownloader::onFinished()
{
    if (m_file)
        onReadyRead(); // what is left
    if (m_disk)
        return;
    // Bytes of this reply alone, without those kept from an earlier one.
    const int code = WebAccess::errorOf(*m_reply, m_received - m_before);
    if (code != QNetworkReply::NoError) {
        const int status = m_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
        // Going on later needs a version to ask for and unpacked bytes to count an offset in. The
        // body of an error page is no beginning of the file, hence the check for 2xx.
        if (status / 100 == 2 && !m_version.isEmpty() && !m_serverPacks)
            m_brokenOff = m_data;
        m_data.clear();
        fail(code, WebProxyError::convertGeneralError(code, 0));
    } else if (m_file) {
        writeToDisk(&WholeFile::commit, &FileDownloader::onSaved);
    } else {
        onSaved();
    }
}

void FileDownloader::onSaved()
{
    // Cleared before stop(), which would otherwise take a finished file of 0 bytes for the
    // placeholder and delete it.
    m_isPlaceKept = false;
    stop();
    emit finished();
}

// Runs the step on a disk thread and, if it succeeds, calls the given method back on this object's
// thread. The file is opened there too, with the first step.
void FileDownloader::writeToDisk(std::function<bool(QSaveFile &)> step, void (FileDownloader::*then)())
{
    auto *watcher = new QFutureWatcher<bool>(this);
    m_disk = watcher;
    connect(watcher, &QFutureWatcherBase::finished, this, [this, watcher, then] {
        watcher->deleteLater();
        // stop() has cleared m_disk, or a new start has set another watcher; this result belongs
        // to a run that is over.
        if (watcher != m_disk)
            return; // it was stopped meanwhile
        m_disk = nullptr;
        if (!watcher->result())
            fail(CannotSave, qtTrId("ID_Download_CannotSave"));
        else
            (this->*then)();
    });
    watcher->setFuture(QtConcurrent::run(anyDiskThread(), [file = m_file, step = std::move(step)]() mutable {
        const bool isDone = (file->isOpen() || file->open(QIODevice::WriteOnly)) && step(*file);
        // The thread lets go before its result is told. If stop() has dropped m_file meanwhile,
        // the file is destroyed here, and a QSaveFile without a commit discards what was written.
        file.reset();
        return isDone;
    }));
}

void FileDownloader::reportSpeed()
{
    if (!m_calcSpeed)
        return;

    const qint64 bytes = m_received - m_reportedBytes;
    m_reportedBytes = m_received;
    // restart() gives the time since the last report and begins the next span; at least 1 ms, so
    // that a listener can divide by it.
    emit speed(bytes, qMax<qint64>(1, m_sinceReport.restart()));
}

void FileDownloader::fail(int code, const QString &text)
{
    // Stopped before the signal, so a listener may start again or delete this object.
    stop();
    emit error(code, text);
}

void FileDownloader::stop()
{
    m_turns.stop();
    m_disk = nullptr;
    m_file.reset();
    if (std::exchange(m_isPlaceKept, false) && QFileInfo(m_location).size() == 0) // nobody has taken it
        QFile::remove(m_location);
    if (!m_reply)
        return;

    // Disconnected first: abort() makes the reply emit finished(), which would lead back into
    // onFinished().
    m_reply->disconnect(this);
    m_reply->abort();
    m_reply->deleteLater();
    m_reply.clear();
}
