#pragma once

#include <QObject>

// The client's cloud disk, found in the object pool. Plugins connect to its signals by their signature text.
class ICloudDiskMgr : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

signals:
    void imageShowRequested(QString json);
    void signalOpenMateriallibraryFile(QString fileName, QString fileImage, QString fileUrl);
    void openFile(quint64 userFileId, QString fileName);
    void edvShowRequested(QString fileId, QString fileName, QString content);
    void edtShowRequested(QString url);
};
