#pragma once

#include "twomembers.h"

#include <KvoWidgets/kvowebbridge.h>
#include <KvoWidgets/kvowebview.h>

// What the page of a PlainPage calls "client": it says when it is ready, and reports.
class PlainBridge final : public KvoWebBridge
{
    Q_OBJECT

public:
    using KvoWebBridge::KvoWebBridge;

public slots:
    void ready() { emit loaded(); }
    void report(const QString &text) { emit reported(text); }

signals:
    void loaded();
    void reported(const QString &text);
};

// A page without any window of the plugin, to compare with. All of its own window is composed anew with each
// change: it is to be as large as the other one.
struct PlainPage
{
    PlainPage(const QUrl &url, const QSize &pageSize, const QSize &windowSize)
        : view(&window)
        , bridge(new PlainBridge(&view, &view))
    {
        view.registerObject(bridge, QStringLiteral("client"));
        view.resize(pageSize);
        window.resize(windowSize);
        window.show();
        QEventLoop waiting;
        QObject::connect(bridge, &PlainBridge::loaded, &waiting, &QEventLoop::quit);
        view.load(url);
        waiting.exec();
    }

    QWidget window;
    KvoWebView view;
    PlainBridge *bridge;
};

// In the follower: his plain page has an "apply" for what comes bare, and reports when it is done.
inline SignalListener<MoleAntMoveItem> applyBare(const PlainPage &plain)
{
    QObject::connect(plain.bridge, &PlainBridge::reported, qApp, &reply);
    return onBare([&plain](const QString &data) {
        plain.bridge->runJavaScript(QStringLiteral("apply('%1')").arg(data));
    });
}

// The same "client" for the page of a window.
inline void replyToReports(KvoWebView *view)
{
    auto *bridge = new PlainBridge(view, view);
    view->registerObject(bridge, QStringLiteral("client"));
    QObject::connect(bridge, &PlainBridge::reported, qApp, &reply);
}
