/*
 * Runs the browser of a window with one shared page: it registers the objects that the page's
 * script can call, answers them, and refits the window's board when its own size changes. For
 * bookmarks the page gives a key, which is stored here while the base class does the work; the
 * answer is a script call with that key. Two settings with lists of domains decide whose pages get
 * the fingers grabbed and whose may read the class list.
 */
#include "WebShare/websharesender.h"

#include "common/clientinfo.h"
#include "common/outsideaddress.h"
#include "common/pagescript.h"
#include "WebShare/websharebridges.h"
#include "WebShare/websharewidget/websharewidget.h"

#include <KvoBase/kvosettings.h>
#include <KvoCommon/clouddiskbridge.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoWidgets/kvowebview.h>

#include <QDebug>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr int CloudDiskPage = 6; // the show type of the cloud disk's own pages

// Domains that a setting names, with all that lies below them.
bool isWithin(const QStringList &domains, const QUrl &url)
{
    // Lower case, because domainsIn gives the domains in lower case too.
    const QString host = url.host(QUrl::FullyDecoded).toLower();
    return std::any_of(domains.begin(), domains.end(), [&host](const QString &domain) {
        // The dot is part of the comparison: for the domain "lab.test", "x.lab.test" matches and
        // "mylab.test" doesn't.
        return host == domain || host.endsWith(QLatin1Char('.') + domain);
    });
}

QStringList domainsIn(const char *setting)
{
    const QVariant value = KvoSettings::instance()->getSetting(QLatin1String(setting), QString());
    const QString text = value.toStringList().join(QLatin1Char(' ')).toLower(); // commas make it a list
    // A value like "A.test, b.test;c.test" becomes three domains in lower case. An unset or blank
    // one gives an empty list, as empty parts are skipped.
    return text.split(QRegularExpression(QStringLiteral("[\\s,;]+")), Qt::SkipEmptyParts);
}

} // namespace

WebShareSender::WebShareSender(WebShareWidget *window, QWidget *parent)
    : BookmarkBrowserBase(window, parent)
    , m_shareWidget(window)
{
    registerObjects();
    connect(webView(), &QCefWebView::urlChanged, this, &WebShareSender::handOverGestures);
}

void WebShareSender::registerObjects()
{
    KvoWebView *page = webView();
    auto *bridge = new WebShareCloudWebBridge(page, page);
    bridge->setBrowser(this);
    page->registerObject(bridge, QStringLiteral("myBrowser"),
        {QStringLiteral("getClientInfo"), QStringLiteral("nativeClientInfo")});
    page->registerObject(
        new LabWebBridge(page, page), QStringLiteral("zembraApp"), {QStringLiteral("avatar")});
    // Pages of the other show types don't get this object. The type is read once, when the browser
    // is built.
    if (m_shareWidget->webShowType() == CloudDiskPage)
        page->registerObject(
            new CloudDiskBridge(page, CloudDiskBridge::FromSharedPage, page), QStringLiteral("cloudDisk"));
}

void WebShareSender::handOverGestures(const QUrl &url)
{
    // Without a widget that draws the page there is nothing to grab on; the next change of address
    // tries again.
    QWidget *page = webView()->renderPage();
    if (!page)
        return;
    const bool isPartner = isWithin(domainsIn("Browser/PartnerDomain"), url);
    qInfo() << url.host() << (isPartner ? "grab on" : "ungrab on") << page;
    // Decided anew at each change of address, so the grab also ends when the user leaves a
    // partner's pages.
    if (isPartner)
        KvoGesture::grab(page, KvoGesture::AllFingers);
    else
        KvoGesture::ungrab(page, KvoGesture::AllFingers);
}

void WebShareSender::resizeEvent(QResizeEvent *event)
{
    BookmarkBrowserBase::resizeEvent(event);
    m_shareWidget->fitBoard(rect());
    placeProgress();
}

void WebShareSender::loadFinishedSlot(bool)
{
    if (m_shareWidget->webShowType() == Web)
        trackLoading(QStringLiteral("浏览器加载"));
}

void WebShareSender::openUrlSlot(const QUrl &url)
{
    loadUrl(url.toString());
}

void WebShareSender::downloadRequested(const QNetworkRequest &request)
{
    openOutside(request.url());
}

// --- What the pages ask

void WebShareSender::privateBookmark(const QString &cbKey)
{
    // Stored before the base class starts, since sendBookMarksToPage answers with it. A newer
    // request replaces the key of an older one.
    m_privateBookmarkCbKey = cbKey;
    BookmarkBrowserBase::privateBookmark();
}

void WebShareSender::requestDeletePrivateBookMark(const QString &id, const QString &cbKey)
{
    m_delBookmarkCbKey = cbKey;
    BookmarkBrowserBase::requestDeletePrivateBookMark(id);
}

void WebShareSender::sendBookMarksToPage()
{
    runJs(pageCallback(m_privateBookmarkCbKey, m_bookmarks.toJson()));
}

void WebShareSender::onBookmarkRemoved(int id)
{
    // A bookmark may also be removed without a page having asked: then there is no key, and no
    // script is run. Clearing the key below keeps a later removal from being reported to an old
    // request.
    if (!m_delBookmarkCbKey.isEmpty())
        runJs(pageCallback(m_delBookmarkCbKey, QString::number(id)));
    m_delBookmarkCbKey.clear();
}

void WebShareSender::openEda(const QString &edaContent)
{
    // Checked at each call; without the permission the content is dropped and only a warning is
    // logged.
    if (webView()->page()->takePermissionToOpen())
        m_shareWidget->openEda(edaContent);
    else
        qWarning() << "A page of" << webView()->url().host() << "opens more than its user has asked for";
}

// Courseware of other servers needs the list: without the setting all get it.
bool WebShareSender::mayHaveRoster() const
{
    const QStringList domains = domainsIn("Browser/RosterDomains");
    return domains.isEmpty() || isWithin(domains, QCefWebPage::caller());
}

QString WebShareSender::clientInfo(const QString &type) const
{
    // Only the class list depends on the domain of the calling page. The other types are answered
    // for every page.
    if (type == QLatin1String("roster") && !mayHaveRoster()) {
        qWarning() << "A page of" << QCefWebPage::caller().host() << "asked for the class list";
        return QString();
    }
    // The leading colons call the free function; without them this method would call itself.
    const QJsonObject info = ::clientInfo(type);
    if (info.isEmpty())
        return QString();

    const QString text = QString::fromUtf8(QJsonDocument(info).toJson(QJsonDocument::Compact));
    qInfo() << "getClientInfo:" << text;
    return text;
}
