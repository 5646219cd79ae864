/*
 * Answers the calls of a web page from its window, the core engine and the client info, and hands
 * the page's steps and states on to the window. It keeps no state of the class itself: the window
 * queues what goes out and emits this object's signals for what comes in.
 */
#include "coursewarewebbridge.h"

#include "common/clientinfo.h"
#include "edawidget.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/coreengine.h>

#include <QDebug>

CoursewareWebBridge::CoursewareWebBridge(KvoWebViewInterface *view, EdaWidget *window)
    : KvoWebBridge(view, window)
    , m_window(window)
{ }

QString CoursewareWebBridge::languageSupported()
{
    // Fixed, as in language(), whatever language the client runs in.
    return QStringLiteral("zh");
}

QString CoursewareWebBridge::language()
{
    return QStringLiteral("zh");
}

QString CoursewareWebBridge::appId()
{
    return m_window->fileId();
}

QString CoursewareWebBridge::appUrl()
{
    return m_window->appUrl();
}

QString CoursewareWebBridge::fileUrl()
{
    return m_window->fileUrl();
}

QString CoursewareWebBridge::fileContent()
{
    return m_window->fileContent();
}

QString CoursewareWebBridge::uid()
{
    // As text, since a JavaScript number would round an id above 2^53.
    return QString::number(KvoEngine::CoreEngine::instance()->userId());
}

QString CoursewareWebBridge::nickname()
{
    return KvoEngine::CoreEngine::instance()->nickname();
}

QString CoursewareWebBridge::getClientInfo(const QString &type, const QString &cbkey)
{
    const QJsonObject info = clientInfo(type);
    const QString text = KvoBaseUtils::jsonObjectToString(info);
    // Without info there is no signal, only the returned text. cbkey goes back unchanged, so the
    // page can match the answer to its call.
    if (!info.isEmpty()) {
        qInfo() << "getClientInfo:" << text;
        emit nativeClientInfo(text, cbkey);
    }
    return text;
}

void CoursewareWebBridge::loadFinish()
{
    m_window->loadFinish();
}

void CoursewareWebBridge::sendFootpath(const QString &status, bool sendBack)
{
    m_window->sendFootpath(status, sendBack);
}

void CoursewareWebBridge::sendPalette(const QString &status, bool sendBack)
{
    m_window->sendPalette(status, sendBack);
}

void CoursewareWebBridge::clearFootpath(bool sendBack)
{
    m_window->clearFootpath(sendBack);
}

void CoursewareWebBridge::clearPalette(bool sendBack)
{
    // An empty state stands for clearing: pages that get it receive nativeClearPalette instead of
    // nativePalette.
    m_window->sendPalette(QString(), sendBack);
}
