#pragma once

#include <QElapsedTimer>
#include <QFutureWatcher>
#include <QObject>
#include <QPointer>
#include <QSaveFile>
#include <QSet>
#include <QTimer>
#include <QUrl>

#include <functional>
#include <memory>

class QNetworkReply;

// Fetches one file, into memory or to a place on disk, where nothing appears before it is whole. Each start
// ends with one signal, finished() or error(), which never comes inside the call.
class FileDownloader final : public QObject
{
    Q_OBJECT

public:
    static constexpr int CannotSave = -1; // an error's code

    // All callers pass an empty set.
    explicit FileDownloader(QObject *parent = nullptr, const QSet<QString> & = {});
    explicit FileDownloader(const QUrl &url, QObject *parent = nullptr);
    ~FileDownloader() override;

    // A small file, into memory. One of the two is called, nothing once the context is gone.
    using OnData = std::function<void(const QByteArray &)>;
    using OnError = std::function<void(int code, const QString &text)>; // as of error()
    static void fetch(const QUrl &url, QObject *context, const OnData &onData, const OnError &onError = {});

    void setTargetUrl(const QUrl &url);
    void setFileLocation(const QString &path) { m_location = path; } // empty: into memory
    // An empty file stands there meanwhile: else another download of that name would take the same place.
    void keepPlace() { m_keepsPlace = true; }
    void calcSpeed(bool on) { m_calcSpeed = on; } // speed() is sent
    void setDownloadLimit(qint64 bytesPerSecond) { m_limit = bytesPerSecond; } // 0: none
    void setCacheEnable(bool on) { m_isKept = on; } // kept for the next time, if its server allows

    // Drops a running transfer without a signal. One into memory that broke off goes on where it was, if its
    // server allows.
    void startDownload();

    QByteArray downloadedData() const { return m_data; }
    void clearDownloadedData() { m_data.clear(); }

public slots:
    void deleteLater(); // no signal comes after it

signals:
    void contentLengthChanged(qlonglong length);
    void progress(qlonglong received, qlonglong total); // total 0: not known
    void speed(qlonglong bytes, qlonglong ms); // received in the last ms, which are more than 0
    void finished();
    // A QNetworkReply::NetworkError or CannotSave; the text is for the user.
    void error(int code, const QString &text);

private:
    void onLengthKnown();
    void onReadyRead();
    void onWritten();
    void onFinished();
    void onSaved();
    void writeToDisk(std::function<bool(QSaveFile &)> step, void (FileDownloader::*then)());
    void reportSpeed();
    void fail(int code, const QString &text);
    void stop();

    QUrl m_url;
    QString m_location;
    bool m_keepsPlace = false;
    bool m_isPlaceKept = false;
    bool m_calcSpeed = false;
    qint64 m_limit = 0;
    bool m_isKept = false;
    QTimer m_turns; // in which a limited transfer is read
    bool m_serverPacks = false; // whatever it is asked for

    QPointer<QNetworkReply> m_reply;
    QByteArray m_data;
    QByteArray m_version; // the server's name for what it sends
    QByteArray m_brokenOff; // the beginning of that version
    qint64 m_before = 0; // bytes that came with an earlier reply
    std::shared_ptr<QSaveFile> m_file; // while m_disk is set, of its thread
    QFutureWatcher<bool> *m_disk = nullptr; // while something is being written
    qint64 m_received = 0;
    qint64 m_reportedBytes = 0;
    QElapsedTimer m_sinceReport;
};
