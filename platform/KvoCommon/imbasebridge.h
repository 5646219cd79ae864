#pragma once

#include <KvoWidgets/globalwebbridge.h>

#include <QJsonObject>

class KvoWebView;

// What a page can do with its window, and how it opens another one for the class.
class ImBaseBridge : public GlobalWebBridge
{
    Q_OBJECT

public:
    ImBaseBridge(KvoWebView *view, QObject *parent);

public slots:
    // --- For the page

    void updateWindow(const QJsonObject &info) { emit signalUpdateWindow(info); } // see SubWindowInfo
    void closeWindow() { emit signalCloseWindow(); }
    void getWindowInfo(const QString &type, const QString &cbKey) { emit signalGetWindowInfo(type, cbKey); }
    // data: {"url", "classroomSyncInfo": {"syncFileId", "syncType"}}, and what SubWindowInfo takes.
    void openWindow(const QString &type, const QString &msgId, const QJsonObject &data);

signals:
    void signalUpdateWindow(const QJsonObject &info);
    void signalCloseWindow();
    void signalGetWindowInfo(const QString &type, const QString &cbKey);
};
