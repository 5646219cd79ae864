#pragma once

#include "kvowebviewinterface.h"

#include <BrowserControl/qcefwebview.h>

class KvoWebBridge;

// The client's web view: pages with objects of the client in them.
class KvoWebView
    : public QCefWebView
    , public KvoWebViewInterface
{
    Q_OBJECT

public:
    // The flags and the frame rate are for browsers that paint off the screen. This one needs none of them.
    explicit KvoWebView(
        QWidget *parent = nullptr, bool = true, bool = true, bool = false, bool = false, int frameRate = 60);

    QCefWebPage *webPage() const { return page(); } // never null
    bool isLoadFinish() const { return page()->isLoadFinished(); }

    // The page reaches the object's signals, slots and invokable methods under the name, also after a reload:
    //   const text = name.method(1, "a");   answers at once
    //   name.signal.connect(text => …);     and disconnect
    // and as channel.objects.name of a QWebChannel on qt.webChannelTransport. Only pages that the service
    // itself has made get answers; from what is named in forAll any other page does, too.
    void registerObject(KvoWebBridge *bridge, const QString &name, const QStringList &forAll = {});
    void registerObject(QObject *object, const QString &name);
    void registerObject(const QString &name, QObject *object);

    void setCourseId(const QString &courseId); // the page's window.courseId
    void setTheme(int theme) { page()->setTheme(theme); } // QCefWebPage::Theme
    void setAllowZoom(bool allow) { page()->setAllowZoom(allow); }

    QWidget *i_view() override { return this; }
    QWidget *i_renderPage() override { return renderPage(); }
    KvoWebPageInterfaceSignalHelper *getSignalHelper() override { return m_signals; }

    void i_load(const QString &url) override { load(QUrl(url)); }
    QUrl i_url() const override { return url(); }
    QString i_title() const override { return page()->title(); }
    QAction *i_action(int webAction) override { return page()->action(webAction); }
    void i_runJavaScript(const QString &script) override { page()->runForCallers(script); }
    void i_registerObject(const QString &name, QObject *object) override { registerObject(name, object); }

    void i_setOpenLinkPolicy(int policy) override;
    void i_setTheme(int theme) override { setTheme(theme); }
    void i_setJavaScriptOutputEnabled(bool enabled) override { page()->setJavaScriptOutputEnabled(enabled); }
    void i_setUrlVisibleInErrorPage(bool visible) override;
    void i_setAllowZoom(bool allow) override { setAllowZoom(allow); }
    void i_setAcceptDrops(bool accept) override { setAcceptDrops(accept); }
    void i_setBrowserType(int type) override { SetBrowserType(type); }
    void i_setAudioFlag(int flags) override { SetAudioFlag(unsigned(flags)); }

    void i_setAllowFind(bool allow, const std::function<QPoint(const QSize &)> &place) override;
    void i_updateFindPosition() override { page()->updateFindPosition(); }
    void i_triggerFind() override { page()->triggerFind(); }
    void i_pushTouchEvent(QEvent::Type type, const QList<QTouchEvent::TouchPoint> &points) override;

private:
    KvoWebPageInterfaceSignalHelper *m_signals;
};
