#pragma once

#include <QJsonObject>
#include <QObject>

// Notices between the client's parts that don't know each other. Whoever has one to give emits it here.
class ImSignalObject final : public QObject
{
    Q_OBJECT

public:
    static ImSignalObject *instance();

signals:
    void signalRefreshCloudDisk(); // the cloud-disk views reload

    // For the windows of a class.
    void signalOpenWindowInClassroom(const QString &type, const QString &msgId, const QJsonObject &data);
    void signalSendMessageInClassroom(const QString &type, const QString &msgId, const QJsonObject &data);

    // What came of fitting the document on the extended screen.
    void signalFitPageSuccess(const QString &fileName);
    void signalFitWidthSuccess(const QString &fileName);
    void signalNotSupportFitPage(const QString &fileName);

private:
    ImSignalObject() = default;
};
