#pragma once

#include <QObject>
#include <QPair>
#include <QQueue>

class FileDownloader;

// Fetches a list of files, each to its place on disk, where nothing appears before it is whole. Each start
// ends with one signal, which never comes inside a call: sigFinished() when all are there, also for an empty
// list, or sigError() with the first that failed. Files that have come stay.
class MultipleFileDownloader final : public QObject
{
    Q_OBJECT

public:
    // atOnce: so many files are fetched side by side.
    explicit MultipleFileDownloader(int atOnce = 1, QObject *parent = nullptr);

    void appendPayload(const QString &url, const QString &localPath);
    void setNoMoreFiles(bool on) { m_isComplete = on; } // until then the end waits for more

    void start();
    void abortAll(); // no signal comes after it, and a later start does nothing

signals:
    void sigFinished();
    // A FileDownloader's code, its text for the user, and the address.
    void sigError(int code, const QString &text, const QString &url);

private:
    void fetchNext();
    void fetch(const QString &url, const QString &localPath);

    const int m_atOnce;
    QQueue<QPair<QString, QString>> m_waiting;
    QList<FileDownloader *> m_running;
    bool m_isComplete = false;
    bool m_isStarted = false;
    bool m_hasEnded = false;
};
