/*
 * Shows a web page under a thin progress line and keeps a member's private bookmarks in step with
 * it. Loading is reported to the line and to the derived class. Requests about bookmarks go to
 * m_bookmarks, and the answers come back as signals, which renew the window's star, the start page
 * if that is shown, and mostly give a tip. How the start page gets the list is left to the derived
 * class.
 */
#include "WebShare/bookmarkbrowserbase.h"

#include "common/pagespinner.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "WebShare/browserwindowbase.h"

#include <KvoBase/kvotrack.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>

#include <QHBoxLayout>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProgressBar>
#include <QTimer>

namespace {

constexpr int ProgressHeight = 2;
constexpr int ProgressStays = 500; // ms, at its end

} // namespace

BookmarkBrowserBase::BookmarkBrowserBase(BrowserWindowBase *window, QWidget *parent)
    : QWidget(parent)
    , m_window(window)
    , m_bookmarks(this)
    , m_webView(new KvoWebView(this))
    , m_processBar(new QProgressBar(this))
{
    // The progress line is a child of the browser itself, outside this inner widget and in no
    // layout, so it can lie over the page without taking room from it.
    m_captureWidget = new QWidget(this);
    m_pageView = m_webView;
    auto *inner = new QHBoxLayout(m_captureWidget);
    inner->setContentsMargins(0, 0, 0, 0);
    inner->setSpacing(0);
    inner->addWidget(m_webView);
    auto *outer = new QHBoxLayout(this);
    outer->setContentsMargins(0, 0, 0, 0);
    outer->setSpacing(0);
    outer->addWidget(m_captureWidget);

    m_processBar->setObjectName(QStringLiteral("m_processBar"));
    m_processBar->setFixedHeight(ProgressHeight);
    m_processBar->setTextVisible(false);
    m_processBar->setStyleSheet(QStringLiteral("QProgressBar {border: none; background: transparent;}"
                                               "QProgressBar::chunk {border: none; background: #30BA78;}"));
    initPage();
    // The handlers have to be in place before the list is requested, or an early answer would go
    // unheard.
    connectBookmarks();
    m_bookmarks.getPrivateBookMarks();
}

void BookmarkBrowserBase::initPage()
{
    QCefWebPage *page = m_webView->webPage();
    m_webView->setAcceptTouchEvents(false);
    page->setOpenLinkPolicy(QCefWebPage::OpenInSameView);
    page->setTheme(QCefWebPage::ClassroomTheme);
    page->setJavaScriptOutputEnabled(true);
    page->setAllowZoom(true);
    page->setUrlVisibleInErrorPage(true);
    m_webView->setAcceptDrops(true);

    spinUntilReady(m_webView, &QCefWebView::urlChanged); // the line tells of all later pages
    connect(page, &QCefWebPage::loadProgress, m_processBar, &QProgressBar::setValue);
    connect(page, &QCefWebPage::loadFinished, this, [this](bool ok) {
        // The full line stays for 500 ms; then the value 0 leaves no chunk to paint on the
        // transparent background. The timer is bound to the progress bar and lapses if that is
        // destroyed.
        QTimer::singleShot(ProgressStays, m_processBar, [this] { m_processBar->setValue(0); });
        loadFinishedSlot(ok);
    });
}

void BookmarkBrowserBase::connectBookmarks()
{
    const auto tell = [this](const char *text, const QString &reason = QString()) {
        m_window->showBalloonTip(reason.isEmpty() ? trId(text) : trId(text) + QLatin1Char(',') + reason);
    };
    connect(&m_bookmarks, &PrivateBookmarks::fetched, this, [this] {
        // The number is tracked for the first list that arrives; a later one just renews the star
        // and the start page.
        if (!m_bookmarksTracked)
            m_window->track(QStringLiteral("mycollection_num"), m_bookmarks.bookmarkCount());
        m_bookmarksTracked = true;
        m_window->updateBookmarkButton();
        if (m_window->isBookmarkPage())
            sendBookMarksToPage();
    });
    connect(&m_bookmarks, &PrivateBookmarks::fetchFailed, this, &BookmarkBrowserBase::onListFailed);
    // addPrivateBookMark() adds nothing from the start page, but the user may have gone there by
    // the time the answer comes, so the page is told to refresh.
    connect(&m_bookmarks, &PrivateBookmarks::added, this, [this, tell] {
        m_window->updateBookmarkButton();
        if (m_window->isBookmarkPage())
            runJs(QStringLiteral("refresh()"));
        tell("ID_WebShareSender_WebsiteSavedSucc");
    });
    connect(&m_bookmarks, &PrivateBookmarks::addFailed, this,
        [tell](const QString &reason) { tell("ID_WebShareSender_WebsiteSavedFailed", reason); });
    connect(&m_bookmarks, &PrivateBookmarks::removed, this, [this, tell](int id) {
        m_window->updateBookmarkButton();
        if (m_window->isBookmarkPage())
            onBookmarkRemoved(id);
        tell("ID_WebShareSender_WebsiteDeleteSucc");
    });
    connect(&m_bookmarks, &PrivateBookmarks::removeFailed, this,
        [tell](const QString &reason) { tell("ID_WebShareSender_WebsiteDeleteFailed", reason); });
}

// --- Page

void BookmarkBrowserBase::loadUrl(const QString &url)
{
    // An empty or malformed text returns before the timer starts, so the page and its measured
    // time stay as they were.
    const QUrl address(url);
    if (!address.isValid())
        return;
    m_loadStartTime.start();
    m_webView->load(address);
}

QString BookmarkBrowserBase::currentUrl() const
{
    return m_webView->url().url();
}

void BookmarkBrowserBase::runJs(const QString &js)
{
    m_webView->webPage()->runForCallers(js);
}

// The time runs from the last loadUrl() with a valid address, not from links followed in the page,
// and is sent in seconds: 1500 ms become 1.5. Before the first such call it is 0.
void BookmarkBrowserBase::trackLoading(const QString &page)
{
    KvoTrack::instance()->track(QStringLiteral("LoadingTips"),
        {{QStringLiteral("product_mode"), QStringLiteral("教室")}, {QStringLiteral("page_name"), page},
            {QStringLiteral("event_duration"),
                m_loadStartTime.isValid() ? m_loadStartTime.elapsed() / 1000.0 : 0.0}});
}

void BookmarkBrowserBase::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    placeProgress();
}

void BookmarkBrowserBase::placeProgress()
{
    m_processBar->setFixedWidth(width());
    m_processBar->move(0, 0);
    m_processBar->raise();
}

// --- Bookmarks

bool BookmarkBrowserBase::canAddBookmark() const
{
    // False has two meanings, the start page or a page already marked. Callers that must tell them
    // apart also ask isBookmarkPage().
    return !m_window->isBookmarkPage() && !m_bookmarks.isBookmarked(currentUrl());
}

void BookmarkBrowserBase::addPrivateBookMark()
{
    if (m_bookmarks.isFull()) {
        ThemeMessageBox<0>::warning(this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning),
            trId("ID_WebShareSender_BookmarkedWebsitesExceeds").arg(PrivateBookmarks::Most), QMessageBox::Ok);
        return;
    }
    if (canAddBookmark())
        m_bookmarks.add(m_webView->webPage()->title(), currentUrl());
}

void BookmarkBrowserBase::delPrivateBookMark(const QString &url)
{
    const int id = m_bookmarks.idOf(url);
    if (id >= 0)
        m_bookmarks.remove(id);
}

void BookmarkBrowserBase::requestDeletePrivateBookMark(const QString &id)
{
    m_bookmarks.remove(id.toInt());
}

void BookmarkBrowserBase::privateBookmark()
{
    // Without a list yet, this asks for one, and the handler of fetched() sends it if the start
    // page is still shown by then.
    if (m_bookmarks.isFetched())
        sendBookMarksToPage();
    else
        m_bookmarks.getPrivateBookMarks();
}

// Renames the fields for the page: an entry with collectName "Maps" and collectUrl U becomes
// {"name":"Maps","url":U}. A missing field becomes an empty text, and without a model or
// organization the result is "[]".
QString BookmarkBrowserBase::schoolBookmarks() const
{
    const QPointer<Model> model = Model::getInstance();
    const ClassroomConfig *school = model ? model->getOrganization() : nullptr;
    QJsonArray list;
    if (school)
        for (const QJsonValue &mark :
            QJsonArray::fromVariantList(school->getConfig(QStringLiteral("bookMarks")).toList()))
            list.append(QJsonObject{{QStringLiteral("name"), mark[QLatin1String("collectName")].toString()},
                {QStringLiteral("url"), mark[QLatin1String("collectUrl")].toString()}});
    return QString::fromUtf8(QJsonDocument(list).toJson(QJsonDocument::Compact));
}
