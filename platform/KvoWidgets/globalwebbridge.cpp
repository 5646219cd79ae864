/*
 * Runs a script that posts the message to the page's window, its compact JSON serving as an object
 * literal.
 */
#include "globalwebbridge.h"

#include <QJsonDocument>
#include <QJsonObject>

void GlobalWebBridge::onMessageForPostMessage(const QJsonObject &message)
{
    const QByteArray text = QJsonDocument(message).toJson(QJsonDocument::Compact);
    runJavaScript(QStringLiteral("window.postMessage(%1, '*');").arg(QString::fromUtf8(text)));
}
