#pragma once

#include "filekey.h"

#include <QObject>
#include <QSharedPointer>

#include <functional>

class ResponsePod;

// Saves one cloud file to the local disk: finds its address, asks the user where to, and hands the transfer
// to the client's transfer list, which reports on it under the transfer id.
class CoursewareDownloader : public QObject
{
    Q_OBJECT

public:
    // The dialog opens on the window of the parent, which must be a widget.
    CoursewareDownloader(FileKey fileKey, QObject *parent);

    void setFileKey(const FileKey &fileKey) { m_fileKey = fileKey; }

public slots:
    // With a known address startDownload() sends no request.
    void setFileUrl(QString url) { m_fileUrl = url; }
    void startDownload(QString filename, QString uuid);

signals:
    void ok(QString savePath);
    void failed(QString errorString);

private:
    void requestAddress();
    void requestByUrl(const QString &path, const QMap<QString, QVariant> &params,
        std::function<QString(const class KvoNetworkResult &)> pathOf);
    void requestByPath(const QString &path, const QString &idField);
    void onDownloadUrlResponse(
        const QString &path, int networkError, int errorNo, const QString &errorString);

    void onDownloadFileUrlReceived();
    void onPathChosen(QString savePath, const QString &suffix);
    bool mayReplace(const QString &path);

    FileKey m_fileKey;
    QString m_fileName;
    QString m_uuid;
    QString m_fileUrl;
};
