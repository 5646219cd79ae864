#include "MultWebShare/multwebsharesender.h"

#include "common/pagescript.h"
#include "common/thememessagebox.h"
#include "MultWebShare/multwebsharewidget/multwebsharewidget.h"
#include "WebShare/sharedaddress.h"

#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/kvowebview.h>

QString MultWebShareCloudWebBridge::schoolBookmark()
{
    return m_browser ? escapedForPage(m_browser->schoolBookmarks()) : QString();
}

void MultWebShareCloudWebBridge::privateBookmark()
{
    if (m_browser)
        m_browser->privateBookmark();
}

void MultWebShareCloudWebBridge::delPrivateBookMark(const QString &id)
{
    if (m_browser)
        m_browser->requestDeletePrivateBookMark(id);
}

void MultWebShareCloudWebBridge::loadUrl(const QString &url)
{
    if (m_browser)
        m_browser->loadFromPage(SharedAddress::fromOutside(url));
}

MultWebShareSender::MultWebShareSender(MultWebShareWidget *window, QWidget *parent)
    : BookmarkBrowserBase(window, parent)
    , m_shareWidget(window)
{
    auto *bridge = new MultWebShareCloudWebBridge(webView(), webView());
    bridge->setBrowser(this);
    webView()->registerObject(bridge, QStringLiteral("myMultBrowser"));
}

void MultWebShareSender::loadFromPage(const QString &url)
{
    loadUrl(url);
    m_shareWidget->onUrlLoadRequested();
}

void MultWebShareSender::sendBookMarksToPage()
{
    runJs(pageCallback(QStringLiteral("getPrivateBookmark"), m_bookmarks.toJson()));
}

void MultWebShareSender::onBookmarkRemoved(int id)
{
    runJs(pageCallback(QStringLiteral("delPrivateBookMark"), QString::number(id)));
}

void MultWebShareSender::onListFailed(const QString &reason)
{
    if (m_shareWidget->isMyOpen() && m_shareWidget->isMyClient()) // nobody else sees bookmarks
        ThemeMessageBox<0>::create(this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning), reason,
            QMessageBox::Ok, QMessageBox::Ok)
            ->open();
}

void MultWebShareSender::loadFinishedSlot(bool ok)
{
    // Whatever the line says: he may be writing another address already.
    if (!m_shareWidget->isBookmarkPage() && !SharedAddress::fromOutside(currentUrl()).isEmpty())
        m_shareWidget->setPracticeButtonVisible(ok);
    trackLoading(QStringLiteral("多项浏览器加载"));
}
