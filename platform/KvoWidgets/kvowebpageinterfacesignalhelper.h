#pragma once

#include <QObject>
#include <QPointF>
#include <QUrl>

// The signals of a KvoWebViewInterface, which is no QObject itself.
class KvoWebPageInterfaceSignalHelper final : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

signals:
    void loadStarted();
    void loadProgress(int percent);
    void loadFinished(bool ok);
    void loadingStateChanged(bool isLoading, bool canGoBack, bool canGoForward);
    void urlChanged(const QUrl &url);
    void titleChanged(const QString &title);
    void renderPageAdded(); // for views whose render page comes later than they do
    void onGestureHScroll(int delta, bool isBegin, QPointF startPos);
    void onGestureVScroll(int delta, bool isBegin, QPointF startPos);
};
