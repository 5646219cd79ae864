#pragma once

#include <QObject>
#include <QPointer>
#include <QWidget>

class KvoWebViewInterface;

// Base of the objects that pages call. Register it with its view; calls arrive on the GUI thread.
class KvoWebBridge : public QObject
{
    Q_OBJECT

public:
    KvoWebBridge(KvoWebViewInterface *view, QObject *parent); // without a view, scripts go nowhere

    void runJavaScript(const QString &script); // in pages that may call it

private:
    const QPointer<QWidget> m_widget; // null: the view has gone
    KvoWebViewInterface *const m_view;
};
