#pragma once

#include "livescreen/websharesenderbase.h"
#include "WebShare/privatebookmarks.h"

#include <QElapsedTimer>
#include <QPointer>
#include <QWidget>

class BrowserWindowBase;
class QProgressBar;

// The browser of a member who shares a page: the class sees its picture. Base of those in the windows with
// one page and with several.
class BookmarkBrowserBase
    : public QWidget
    , public WebShareSenderBase
{
    Q_OBJECT

public:
    KvoWebView *webView() const { return m_webView; }
    void loadUrl(const QString &url); // nothing for a text that is no address
    QString currentUrl() const;
    void runJs(const QString &js); // in the service's pages

    bool canAddBookmark() const;
    void addPrivateBookMark(); // the page that is shown
    void delPrivateBookMark(const QString &url);
    // Answered by sendBookMarksToPage(), at once or when the bookmarks are here.
    void privateBookmark();
    void requestDeletePrivateBookMark(const QString &id);
    QString schoolBookmarks() const; // as JSON

protected:
    BookmarkBrowserBase(BrowserWindowBase *window, QWidget *parent);

    virtual void sendBookMarksToPage() = 0;
    virtual void onBookmarkRemoved(int id) = 0; // while the start page is shown
    virtual void onListFailed(const QString &) { }
    virtual void loadFinishedSlot(bool ok) = 0;
    void trackLoading(const QString &page);

    void resizeEvent(QResizeEvent *event) override;
    void placeProgress();

    const QPointer<BrowserWindowBase> m_window;
    PrivateBookmarks m_bookmarks;

private:
    void initPage();
    void connectBookmarks();

    KvoWebView *const m_webView;
    QProgressBar *m_processBar;
    QElapsedTimer m_loadStartTime;
    bool m_bookmarksTracked = false;
};
