#pragma once

#include "filekey.h"

#include <QMap>
#include <QObject>
#include <QPointer>
#include <QSharedPointer>
#include <QVariant>

#include <functional>

class KvoNetworkResult;
class QFileDialog;
class ResponsePod;
struct CommonPostParamPod;

// Saves one cloud file to the local disk: finds its address, asks the user where to, and hands the transfer
// to the client's transfer list, which reports on it under the transfer id.
class CoursewareDownloader : public QObject
{
    Q_OBJECT

public:
    // The dialog opens on the window of the parent, which must be a widget.
    CoursewareDownloader(FileKey fileKey, QObject *parent);

    void setFileKey(const FileKey &fileKey);
    // The user is about to choose a place.
    bool isBusy() const { return m_isRequesting || !m_dialog.isNull(); }

public slots:
    // With a known address startDownload() sends no request. Does nothing while the
    // user still waits for the dialog, or has it open.
    void setFileUrl(QString url) { m_fileUrl = url; }
    void startDownload(QString filename, QString uuid);

signals:
    void ok(QString savePath);
    void failed(QString errorString);

private:
    using AddressHandler
        = std::function<void(const QString &path, int networkError, int errorNo, const QString &errorString)>;
    using ReplyHandler = std::function<void(const QSharedPointer<ResponsePod> &)>;

    void requestAddress();
    void requestCloudFile();
    void requestSharedFile();
    void requestByUrl(const QString &path, QMap<QString, QVariant> params,
        const std::function<QString(const KvoNetworkResult &)> &pathOf);
    void requestByPath(const QString &path, const QString &idField);
    ReplyHandler readBy(void (*parser)(const QSharedPointer<ResponsePod> &, const AddressHandler &));
    QSharedPointer<CommonPostParamPod> guard();
    void onDownloadUrlResponse(
        const QString &path, int networkError, int errorNo, const QString &errorString);

    void onDownloadFileUrlReceived();
    void onPathChosen(QString savePath, const QString &suffix);
    bool mayReplace(const QString &path);

    FileKey m_fileKey;
    QString m_fileName;
    QString m_uuid;
    QString m_fileUrl;
    bool m_isRequesting = false; // the address
    QPointer<QFileDialog> m_dialog;
};
