#include "WebShare/websharebridges.h"

#include "common/pagescript.h"
#include "WebShare/sharedaddress.h"
#include "WebShare/websharesender.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/avatarmanager.h>
#include <KvoCoreEngine/coreengine.h>

WebShareCloudWebBridge::WebShareCloudWebBridge(KvoWebViewInterface *view, WebShareSender *browser)
    : KvoWebBridge(view, browser)
    , m_browser(browser)
{ }

QString WebShareCloudWebBridge::schoolBookmark()
{
    return escapedForPage(m_browser->schoolBookmarks());
}

void WebShareCloudWebBridge::privateBookmark(const QString &cbkey)
{
    m_browser->privateBookmark(cbkey);
}

void WebShareCloudWebBridge::delPrivateBookMark(const QString &id, const QString &cbkey)
{
    m_browser->requestDeletePrivateBookMark(id, cbkey);
}

void WebShareCloudWebBridge::loadUrl(const QString &url)
{
    m_browser->loadUrl(SharedAddress::fromOutside(url));
}

void WebShareCloudWebBridge::openEda(const QString &edacontent)
{
    m_browser->openEda(edacontent);
}

void WebShareCloudWebBridge::getClientInfo(const QString &type, const QString &cbkey)
{
    const QString info = m_browser->clientInfo(type);
    if (!info.isEmpty())
        emit nativeClientInfo(info, cbkey);
}

QString LabWebBridge::avatar()
{
    const auto *engine = KvoEngine::CoreEngine::instance();
    const QString picture = AvatarManager::instance().getUserAvatarUrl(engine->userId()).url();
    return picture.isEmpty() ? QString() : KvoBaseUtils::urlSplicing({engine->webHost(), picture});
}
