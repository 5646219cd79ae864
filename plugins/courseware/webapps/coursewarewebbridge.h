#pragma once

#include <KvoWidgets/kvowebbridge.h>

class EdaWidget;

// "zembraApp" in the page of a web application: the page's calls go to its window, which answers with the
// signals.
class CoursewareWebBridge final : public KvoWebBridge
{
    Q_OBJECT

public:
    CoursewareWebBridge(KvoWebViewInterface *view, EdaWidget *window);

    Q_INVOKABLE QString languageSupported();
    Q_INVOKABLE QString language();
    Q_INVOKABLE QString appId();
    Q_INVOKABLE QString appUrl();
    Q_INVOKABLE QString fileUrl();
    Q_INVOKABLE QString fileContent();
    Q_INVOKABLE QString uid();
    Q_INVOKABLE QString nickname();
    Q_INVOKABLE QString getClientInfo(const QString &type, const QString &cbkey);

public slots:
    // The page can take what the class has of it.
    void loadFinish();
    // A step, which all members get in order; and the whole state, of which the last one counts. sendBack:
    // this page wants it too.
    void sendFootpath(const QString &status, bool sendBack = false);
    void sendPalette(const QString &status, bool sendBack = false);
    void clearFootpath(bool sendBack = false);
    void clearPalette(bool sendBack = false);

signals:
    void nativeClearFootpath();
    void nativeFootpath(QString data);
    void nativeClearPalette();
    void nativePalette(QString data);
    void nativeAppDataGen(); // the page makes the data with which the class begins
    void nativeClientInfo(QString data, QString cbKey);

private:
    EdaWidget *const m_window;
};
