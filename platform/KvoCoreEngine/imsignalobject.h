#pragma once

#include <QJsonObject>
#include <QObject>

class QWidget;

// Notices between the client's parts that don't know each other. Whoever has one to give emits it here.
class ImSignalObject final : public QObject
{
    Q_OBJECT

public:
    static ImSignalObject *instance();

signals:
    void signalRefreshCloudDisk(); // the cloud-disk views reload
    void menuOpenLocalFile(const QString &path);
    void menuOpenMavoDeskFile(const quint64 &fileId);

    // For the windows of a class.
    void signalOpenWindowInClassroom(const QString &type, const QString &msgId, const QJsonObject &data);
    void signalSendMessageInClassroom(const QString &type, const QString &msgId, const QJsonObject &data);
    void refreshHomework();

    // What came of fitting the document on the extended screen.
    void signalFitPageSuccess(const QString &fileName);
    void signalFitWidthSuccess(const QString &fileName);
    void signalNotSupportFitPage(const QString &fileName);

    void hideImOnScreenshot(bool hide);
    void signalShowUpgrade(QWidget *parent, bool, const QString &, const QString &);

private:
    ImSignalObject() = default;
};
