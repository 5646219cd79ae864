#pragma once

#include "sharingwidget/sharingwidget.h"

#include <KvoUtils/coursewaretypes.h>
#include <LinkEngine/commanduploadphoto.h>

class BookmarkBrowserBase;
class BrowserBar;
class WebShareQRCodeWidget;
class WebShareSearchLineEdit;

// A window in which one member browses while the class watches. Base of those with one page and with several.
class BrowserWindowBase : public SharingWidget
{
    Q_OBJECT

public:
    static constexpr QSize OpeningSize = QSize(688, 386); // of the page, in reference units

    ~BrowserWindowBase() override;

    bool livesAtOpener() const override { return true; }
    bool beginsAtLeft() const override { return true; }
    bool holdsEntries() const override;
    bool isHideAddressBar() const { return m_isHideAddressBar; }
    void setUrlFrom(const QString &origin) { m_urlFrom = origin; } // where the next address comes from
    // For the client.
    void setWebShowType(WebShowType type) { m_webShowType = type; }
    WebShowType webShowType() const { return WebShowType(m_webShowType); }
    QString addressText() const;
    virtual void setUrl(QString url) = 0;
    virtual void takeOver(); // the page lives here from now on: its opener has left or only watches

    bool isBookmarkPage() const; // it shows the bookmarks
    virtual void updateBookmarkButton();
    void track(const QString &key, const QVariant &value);
    virtual void showBalloonTip(const QString &text);

public slots:
    void onBasicBreakDown() override;

protected:
    BrowserWindowBase(
        WidgetType type, const FileKey &key, WebShowType showType, const char *startPath, QWidget *parent);

    void closeEvent(QCloseEvent *event) override;

    virtual BookmarkBrowserBase *browser() const = 0; // null while this member only watches
    bool isOwn() const { return isMyOpen() && isMyClient(); }

    QString startAddress() const;
    void buildBar(WebShareSearchLineEdit *addressLine);
    void connectBrowser();
    void allowFind(bool allow);
    // Else two fingers on the page move and scale the window.
    void leaveFingersToPage(bool leave);
    virtual void loadPage();
    virtual WebShareQRCodeWidget *newQrCode(int placement);
    virtual void urlChangedSlot(const QUrl &url) = 0;
    void showAddress(const QUrl &url); // and tells how the user came there

    BrowserBar *m_bar = nullptr; // null where the member only watches
    QString m_url;
    bool m_isHideAddressBar = false;
    bool m_isSetupWebsite = false; // the next address was typed
    QString m_urlFrom;

private:
    void onClassroomSizeChanged() override { scalePage(m_widgetMgr->scaleRatio()); }
    void scalePage(double scale);
    void adjustTitleWidth();
    QPoint findBarPlace(const QSize &size) const;
    void QRCodeBtnSlot();
    void onReceiveData();

    const QString m_startPath;
    double m_pageScale = 1; // the part of the page's zoom that comes from the classroom
    QString m_requestUUid; // of the QR code that was shown last
    CommandUploadPhoto m_uploadPhoto;
};
