/*
 * The first bridge hands calls from a page's script on to the browser that shows the page, and
 * does nothing once that browser is gone. Answers go back either as a return value or through a
 * signal with the key that the page gave.
 */
#include "WebShare/websharebridges.h"

#include "common/pagescript.h"
#include "WebShare/sharedaddress.h"
#include "WebShare/websharesender.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/avatarmanager.h>
#include <KvoCoreEngine/coreengine.h>

QString WebShareCloudWebBridge::schoolBookmark()
{
    return m_browser ? escapedForPage(m_browser->schoolBookmarks()) : QString();
}

void WebShareCloudWebBridge::privateBookmark(const QString &cbkey)
{
    if (m_browser)
        m_browser->privateBookmark(cbkey);
}

void WebShareCloudWebBridge::delPrivateBookMark(const QString &id, const QString &cbkey)
{
    if (m_browser)
        m_browser->requestDeletePrivateBookMark(id, cbkey);
}

void WebShareCloudWebBridge::loadUrl(const QString &url)
{
    // The address comes from a page's script, so it passes through fromOutside before the browser
    // loads it.
    if (m_browser)
        m_browser->loadUrl(SharedAddress::fromOutside(url));
}

void WebShareCloudWebBridge::openEda(const QString &edacontent)
{
    if (m_browser)
        m_browser->openEda(edacontent);
}

void WebShareCloudWebBridge::getClientInfo(const QString &type, const QString &cbkey)
{
    const QString info = m_browser ? m_browser->clientInfo(type) : QString();
    // Nothing is emitted for an empty answer, such as a refused class list: the page then hears
    // nothing for its key.
    if (!info.isEmpty())
        emit nativeClientInfo(info, cbkey);
}

QString LabWebBridge::avatar()
{
    const auto *engine = KvoEngine::CoreEngine::instance();
    const QString picture = AvatarManager::instance().getUserAvatarUrl(engine->userId()).url();
    // Without a picture the result stays empty, rather than being the bare host.
    return picture.isEmpty() ? QString() : KvoBaseUtils::urlSplicing({engine->webHost(), picture});
}
