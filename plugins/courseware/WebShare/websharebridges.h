#pragma once

#include <KvoWidgets/kvowebbridge.h>

class WebShareSender;

// "myBrowser" of the pages in a shared browser: the bookmarks of the start page, and who is in the class.
class WebShareCloudWebBridge final : public KvoWebBridge
{
    Q_OBJECT

public:
    using KvoWebBridge::KvoWebBridge;

    void setBrowser(WebShareSender *browser) { m_browser = browser; }

public slots:
    QString schoolBookmark();
    void privateBookmark(const QString &cbkey);
    void delPrivateBookMark(const QString &id, const QString &cbkey);
    void loadUrl(const QString &url);
    void openEda(const QString &edacontent);
    void getClientInfo(const QString &type, const QString &cbkey);

signals:
    void nativeClientInfo(const QString &data, const QString &cbKey);

private:
    QPointer<WebShareSender> m_browser; // may close while the page still speaks
};

// "zembraApp" of the pages with virtual experiments.
class LabWebBridge final : public KvoWebBridge
{
    Q_OBJECT

public:
    using KvoWebBridge::KvoWebBridge;

    Q_INVOKABLE QString avatar(); // address of the user's picture; may be empty
};
