#pragma once

#include "WebShare/bookmarkbrowserbase.h"

#include <QNetworkRequest>

class WebShareWidget;

// The browser in the window with one shared page, with a board over it.
class WebShareSender final : public BookmarkBrowserBase
{
    Q_OBJECT

public:
    WebShareSender(WebShareWidget *window, QWidget *parent);

    // Answered by a call of the page with the key.
    void privateBookmark(const QString &cbKey);
    void requestDeletePrivateBookMark(const QString &id, const QString &cbKey);

    void openEda(const QString &edaContent);
    QString clientInfo(const QString &type) const; // "user", "roster" or "classroom", as JSON; else empty

protected:
    void sendBookMarksToPage() override;
    void onBookmarkRemoved(int id) override;
    void loadFinishedSlot(bool ok) override;
    void resizeEvent(QResizeEvent *event) override;

private slots:
    // For the client, which connects them by name.
    void openUrlSlot(const QUrl &url);
    void downloadRequested(const QNetworkRequest &request);

private:
    void registerObjects();
    void handOverGestures(const QUrl &url); // a partner's pages know two fingers themselves
    bool mayHaveRoster() const;

    const QPointer<WebShareWidget> m_shareWidget;
    QString m_privateBookmarkCbKey;
    QString m_delBookmarkCbKey;
};
