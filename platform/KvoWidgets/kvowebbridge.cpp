/*
 * Passes scripts from a bridge object to its view for as long as the view's widget exists.
 */
#include "kvowebbridge.h"

#include "kvowebviewinterface.h"

KvoWebBridge::KvoWebBridge(KvoWebViewInterface *view, QObject *parent)
    : QObject(parent)
    , m_widget(view ? view->i_view() : nullptr)
    , m_view(view)
{ }

void KvoWebBridge::runJavaScript(const QString &script)
{
    if (m_widget)
        m_view->i_runJavaScript(script);
}
