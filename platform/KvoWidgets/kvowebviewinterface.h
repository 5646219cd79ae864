#pragma once

#include <QEvent>
#include <QSize>
#include <QTouchEvent>
#include <QUrl>

#include <functional>

class KvoWebPageInterfaceSignalHelper;
class QAction;
class QWidget;

// A web view, whatever browser is behind it. QCefWebPage says what each operation does.
class KvoWebViewInterface
{
public:
    virtual ~KvoWebViewInterface() = default;

    virtual QWidget *i_view() = 0; // for the layout
    virtual QWidget *i_renderPage() = 0; // takes the input; null until renderPageAdded
    virtual KvoWebPageInterfaceSignalHelper *getSignalHelper() = 0;

    virtual void i_load(const QString &url) = 0;
    virtual QUrl i_url() const = 0;
    virtual QString i_title() const = 0;
    virtual QAction *i_action(int webAction) = 0; // 0 back, 1 forward, 2 stop, 3 reload
    virtual void i_runJavaScript(const QString &script) = 0; // in pages that may use the objects
    virtual void i_registerObject(const QString &name, QObject *object) = 0;

    virtual void i_setOpenLinkPolicy(int policy) = 0;
    virtual void i_setTheme(int theme) = 0;
    virtual void i_setJavaScriptOutputEnabled(bool enabled) = 0;
    virtual void i_setUrlVisibleInErrorPage(bool visible) = 0;
    virtual void i_setAllowZoom(bool allow) = 0;
    virtual void i_setAcceptDrops(bool accept) = 0;
    virtual void i_setBrowserType(int type) = 0;
    virtual void i_setAudioFlag(int flags) = 0;

    virtual void i_setAllowFind(bool allow, const std::function<QPoint(const QSize &)> &place) = 0;
    virtual void i_updateFindPosition() = 0;
    virtual void i_triggerFind() = 0;
    virtual void i_pushTouchEvent(QEvent::Type type, const QList<QTouchEvent::TouchPoint> &points) = 0;
};
