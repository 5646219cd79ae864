#pragma once

#include "filekey.h"

#include <QTimer>

#include <memory>

class KvoNetworkResult;
class StatePoll;

// Follows what the cloud makes of a file that was saved to it. How far that is nobody tells: the progress is
// a guess that slows down, so that it never seems to be over too soon.
class FileConversion final : public QObject
{
    Q_OBJECT

public:
    explicit FileConversion(QObject *parent = nullptr);

    void startConvertProgress(); // from 0, while the file is on its way
    void follow(const FileKey &key, quint64 userFileId); // it is there
    void stop();

    // Of the first percents, in ms since the start.
    static QVector<qint64> progressDelays();

signals:
    void progressed(int percent);
    void failed(); // it may still come: the cloud is asked on
    void finished(const QString &path); // without the server
    void notFound(int networkError, int errorNo); // it is converted, and can't be found

private:
    void askState(StatePoll *poll);
    void askFile();
    void onConvertedFileInfo(const KvoNetworkResult &result);

    FileKey m_key;
    quint64 m_savedFileId = 0;
    QTimer m_ticks;
    int m_percent = 0;
    std::unique_ptr<QObject> m_run; // owns the questions: answers for an earlier save count no more
};
