#pragma once

#include <QJsonObject>
#include <QVariant>

class QCefWebView;

namespace Member {

// The web view of the shared window that "window" names.
QCefWebView *webView(const QJsonObject &arguments);

QVariant valueInPage(QCefWebView *view, const QString &script);

} // namespace Member
