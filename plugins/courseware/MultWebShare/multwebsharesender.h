#pragma once

#include "WebShare/bookmarkbrowserbase.h"

#include <KvoWidgets/kvowebbridge.h>

class MultWebShareSender;
class MultWebShareWidget;

// "myMultBrowser" of the start page.
class MultWebShareCloudWebBridge final : public KvoWebBridge
{
    Q_OBJECT

public:
    using KvoWebBridge::KvoWebBridge;

    void setBrowser(MultWebShareSender *browser) { m_browser = browser; }

public slots:
    QString schoolBookmark();
    void privateBookmark();
    void delPrivateBookMark(const QString &id);
    void loadUrl(const QString &url);

private:
    QPointer<MultWebShareSender> m_browser; // may close while the page still speaks
};

// A member's own page in the window with several pages.
class MultWebShareSender final : public BookmarkBrowserBase
{
    Q_OBJECT

public:
    MultWebShareSender(MultWebShareWidget *window, QWidget *parent);

    void loadFromPage(const QString &url);

protected:
    void sendBookMarksToPage() override;
    void onBookmarkRemoved(int id) override;
    void onListFailed(const QString &reason) override;
    void loadFinishedSlot(bool ok) override;

private:
    const QPointer<MultWebShareWidget> m_shareWidget;
};
