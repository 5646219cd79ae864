#pragma once

#include <QByteArray>
#include <QObject>
#include <QStringList>

#include <functional>

class MultipleFileDownloader;

// Brings the files of a picture from the cloud to this computer, unless they are here. Only the newest
// request is answered, once and never inside the call.
class PictureFetcher final : public QObject
{
    Q_OBJECT

public:
    // failure: the log's words when nothing comes.
    PictureFetcher(const char *failure, QObject *parent)
        : QObject(parent)
        , m_failure(failure)
    { }

    // Where a file of the cloud is kept. Empty for an empty path.
    static QString localPath(const QString &serverPath);

    // error: for the user; empty when all files are there. Empty paths are passed over.
    void fetch(const QStringList &serverPaths, std::function<void(const QString &error)> done);
    // What readBoardFile() gives of a picture that is here, read off the GUI thread: it may be a large photo.
    void readBoard(const QString &serverPath, std::function<void(const QByteArray &edb)> done);
    void cancel();

    // Also the board that a picture carries. Nothing for more than hands write on one: it would hold this
    // program while it is taken apart.
    static QByteArray readBoardFile(const QString &localPath);

private:
    const char *const m_failure;
    MultipleFileDownloader *m_downloader = nullptr;
    const QObject *m_reader = nullptr; // of the newest request
};
