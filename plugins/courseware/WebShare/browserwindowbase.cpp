/*
 * The window around a shared browser: it puts the bar into the title, connects it with the page
 * and follows the page's address. A derived window supplies browser() and has to call buildBar()
 * before connectBrowser(), which uses the bar. Typed addresses and those sent from a phone both go
 * to setUrl(). showAddress() writes an address back into the line and tracks where it came from,
 * using m_urlFrom and m_isSetupWebsite, which are set beforehand and cleared there.
 */
#include "WebShare/browserwindowbase.h"

#include "common/textid.h"
#include "common/webserver.h"
#include "WebShare/bookmarkbrowserbase.h"
#include "WebShare/browserbar.h"
#include "WebShare/websharefromphone.h"
#include "WebShare/webshareqrcodewidget.h"
#include "WebShare/websharesearchlineedit.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvotrack.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoUtils/commoneventfilter.h>
#include <KvoWidgets/elidedlabel.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>
#include <LinkEngine/shareaudioinfo.h>

#include <QHBoxLayout>
#include <QPushButton>
#include <QScreen>

namespace {

constexpr int WindowButtons = 80; // pixels of the title bar, at its end
constexpr int ClassroomBarHeight = 48;
constexpr int ThumbnailDelayMs = 2000;
constexpr QMargins MaximizedBarMargins(20, 0, 20, 0);

} // namespace

BrowserWindowBase::BrowserWindowBase(
    WidgetType type, const FileKey &key, WebShowType showType, const char *startPath, QWidget *parent)
    : SharingWidget(type, key, parent, false)
    , m_startPath(QLatin1String(startPath))
{
    m_webShowType = showType;
    setFocusPolicy(Qt::StrongFocus);
    setWindowMargin({0, m_titleBarHeight, 0, 0});
    setHeightOfBars(m_titleBarHeight);
    shadeFloatingTitle();
    m_containerLayout->addWidget(m_titleBar);
    showGestureGuide(KvoGestureGuideWidget::WebPage);
    if (const QPointer<Model> model = Model::getInstance())
        model->setWebWidgetOpened(true);
}

BrowserWindowBase::~BrowserWindowBase()
{
    // After a regular close the sound was stopped in closeEvent(). Stopping it again here could
    // hit a newer window that already shares sound under the same id.
    if (!hasClosed()) // it goes with the classroom
        ShareAudioInfo(fileId()).stopShareAudio();
    if (const QPointer<Model> model = Model::getInstance())
        model->setWebWidgetOpened(false);
}

// Before the next window with that id begins to share its sound.
void BrowserWindowBase::closeEvent(QCloseEvent *event)
{
    ShareAudioInfo(fileId()).stopShareAudio();
    SharingWidget::closeEvent(event);
}

// --- Bar

void BrowserWindowBase::buildBar(WebShareSearchLineEdit *addressLine)
{
    const bool isClassroom = m_widgetMgr->isEClassroomMode();
    m_bar = new BrowserBar(addressLine, isClassroom, m_titleBar);
    m_titleLabel->hide();
    m_floatingTitleLabel->hide();
    if (isClassroom) {
        m_bar->setFixedHeight(ClassroomBarHeight);
        auto *frame = new QHBoxLayout;
        frame->setContentsMargins(0, 0, 0, 0);
        frame->setSpacing(0);
        frame->addWidget(m_bar);
        takeBarIntoFrame(frame);
        m_controlMaximizedMargins = MaximizedBarMargins;
    } else {
        m_bar->setFixedHeight(m_titleBar->height());
        // Here the bar lies in the title bar without a layout, so a filter reports each new size
        // of the title bar. The first width is set by hand, as no resize need follow. The filter
        // belongs to the bar and goes with it.
        auto *resized = new CommonEventFilter(m_bar, QEvent::Resize, [](QEvent *) { return true; });
        m_titleBar->installEventFilter(resized);
        connect(resized, &CommonEventFilter::eventTriggred, this, &BrowserWindowBase::adjustTitleWidth);
        adjustTitleWidth();
    }
    m_bar->show();

    connect(addressLine, &QLineEdit::returnPressed, this, &BrowserWindowBase::loadPage);
    // The star adds a page that can be added and removes one that is already marked. On the start
    // page neither applies, and a click does nothing.
    connect(addressLine->markButton(), &QPushButton::clicked, this, [this] {
        if (browser()->canAddBookmark())
            browser()->addPrivateBookMark();
        else if (!isBookmarkPage())
            browser()->delPrivateBookMark(browser()->currentUrl());
    });
    connect(
        m_bar->button(BrowserBar::QrCode), &QPushButton::clicked, this, &BrowserWindowBase::QRCodeBtnSlot);
    connect(&m_uploadPhoto, &CommandUploadPhoto::response, this, &BrowserWindowBase::onReceiveData);
    connect(m_bar->button(BrowserBar::Reload), &QPushButton::clicked, this,
        [this] { track(QStringLiteral("button_name"), QStringLiteral("刷新")); });
}

void BrowserWindowBase::adjustTitleWidth()
{
    // Leaves the last 80 pixels to the window's buttons: a title bar of 900 gives a bar of 820. In
    // a frame of its own the bar has another parent, and the layout sets its width.
    if (m_bar->parent() == m_titleBar)
        m_bar->setFixedWidth(qMax(0, m_titleBar->width() - WindowButtons));
}

void BrowserWindowBase::connectBrowser()
{
    KvoWebView *view = browser()->webView();
    m_bar->setPage(view);
    setFocusProxy(view);
    scalePage(m_widgetMgr->scaleRatio());
    connect(view, &QCefWebView::onGestureHScroll, this, &SharingWidget::horizontalScrolled);
    connect(view, &QCefWebView::onGestureVScroll, this, &SharingWidget::verticalScrolled);
    connect(view, &QCefWebView::urlChanged, this, &BrowserWindowBase::urlChangedSlot);
    connect(this, &SharingWidget::dragWidgetRaised, view->webPage(), &QCefWebPage::updateFindPosition);

    connect(view->webPage(), &QCefWebPage::loadStarted, this, [this] { m_bar->setLoading(true); });
    // The result of the load isn't asked for here, so a failed one also turns Stop back into
    // Reload.
    connect(view->webPage(), &QCefWebPage::loadFinished, this, [this] {
        m_bar->setLoading(false);
        loadFileFinished(true, ThumbnailDelayMs);
    });
    connect(view->webPage(), &QCefWebPage::downloadRequested, this, [this, view] {
        m_bar->addressLine()->showAddress(QString::fromUtf8(view->url().toEncoded())); // the page stays
        showTip(trId("ID_WebShare_NoDownload"));
    });
}

// Everybody sees the same part of a page, also those who try it alone.
void BrowserWindowBase::scalePage(double scale)
{
    if (!browser() || scale <= 0)
        return;
    QCefWebPage *page = browser()->webView()->webPage();
    // Replaces the old scale's share of the zoom and keeps the user's. If the scale goes from 1 to
    // 2 while the user has zoomed to 1.5, the page gets 1.5 * 2 / 1 = 3, and going back gives 1.5
    // again. Refusing scales of 0 or less keeps the later division valid.
    page->setZoomFactor(page->zoomFactor() * scale / m_pageScale); // the user may have zoomed it, too
    page->setUsualZoom(scale);
    m_pageScale = scale;
}

void BrowserWindowBase::allowFind(bool allow)
{
    m_bar->setWanted(m_bar->button(BrowserBar::Find), allow);
    // The page gets a function, not a point, because the button's place changes with the width of
    // the bar.
    browser()->webView()->webPage()->setAllowFind(
        allow, [this](const QSize &size) { return findBarPlace(size); });
}

void BrowserWindowBase::leaveFingersToPage(bool leave)
{
    if (leave)
        KvoGesture::ungrab(this, KvoGesture::Scale);
    else
        KvoGesture::grab(this, KvoGesture::Scale);
}

// Below the button, or above the bar when that is at the bottom.
QPoint BrowserWindowBase::findBarPlace(const QSize &size) const
{
    if (!m_bar || !browser())
        return QPoint();
    const QWidget *page = browser()->webView()->renderPage();
    const auto inPage
        = [page](const QWidget *widget) { return page->mapFromGlobal(widget->mapToGlobal({})); };
    const int button = inPage(m_bar->button(BrowserBar::Find)).x();
    // The find bar ends near the button and doesn't start left of the page. With the button at x
    // 600, a find bar of 300 x 40 and the classroom's bar at y 700, it goes to 600 - 300 + 46 =
    // 346 and 700 - 40 - 5 = 655. Elsewhere it goes to 338 and 5.
    return m_widgetMgr->isEClassroomMode()
        ? QPoint(qMax(0, button - size.width() + 46), inPage(m_bar).y() - size.height() - 5)
        : QPoint(qMax(0, button - size.width() + 38), 5);
}

void BrowserWindowBase::takeOver()
{
    if (const QPointer<Model> model = Model::getInstance())
        moveTo(Model::getLocalUserId(), model->getClientID());
}

// --- Addresses

QString BrowserWindowBase::startAddress() const
{
    return onWebServer(m_startPath);
}

bool BrowserWindowBase::isBookmarkPage() const
{
    // The path is looked for anywhere in the address, so the server and a query behind the path
    // make no difference. Without a browser the answer is false.
    return browser() && browser()->currentUrl().contains(m_startPath);
}

// On the start page there are only addresses.
bool BrowserWindowBase::holdsEntries() const
{
    return !isBookmarkPage() && SharingWidget::holdsEntries();
}

QString BrowserWindowBase::addressText() const
{
    return m_bar ? m_bar->addressLine()->text() : QString();
}

void BrowserWindowBase::onBasicBreakDown()
{
    if (browser())
        browser()->webView()->SetAudioFlag(QCefWebPage::MutedAudio);
}

void BrowserWindowBase::loadPage()
{
    const QString text = addressText().trimmed();
    // An empty line passes this test and goes on to setUrl() as empty text. A refused text leaves
    // the page and the notes about its source untouched.
    if (!text.isEmpty() && !KvoBaseUtils::isWebAddress(text)) {
        showTip(trId("ID_WebShare_NoAddress"));
        return;
    }
    // Both notes must be set before setUrl(), since showAddress() reads and clears them when the
    // new address is shown.
    m_urlFrom = QStringLiteral("输入");
    m_isSetupWebsite = true;
    setUrl(text);
}

WebShareQRCodeWidget *BrowserWindowBase::newQrCode(int placement)
{
    return new WebShareQRCodeWidget(this, placement);
}

void BrowserWindowBase::QRCodeBtnSlot()
{
    const bool isAbove = m_widgetMgr->isEClassroomMode();
    WebShareQRCodeWidget *bubble
        = newQrCode(isAbove ? WebShareQRCodeWidget::AboveButton : WebShareQRCodeWidget::BelowButton);
    // The id is kept for onReceiveData(), which needs it to read the answer, and the upload waits
    // for the same one. A new id from the bubble replaces both.
    connect(bubble, &WebShareQRCodeWidget::requestUUidChange, this, [this](const QString &id) {
        m_requestUUid = id;
        m_uploadPhoto.await(id);
    });
    connect(&m_uploadPhoto, &CommandUploadPhoto::response, bubble, &QWidget::close);
    const QWidget *button = m_bar->button(BrowserBar::QrCode);
    const QPoint centre = button->mapToGlobal(button->rect().center());
    // Half a button's height stays free between button and bubble, on either side.
    const int top
        = isAbove ? centre.y() - button->height() - bubble->height() : centre.y() + button->height();
    const QRect screen = button->screen()->availableGeometry();
    // Centred on the button but kept on its screen. On a screen from 0 to 1919, a bubble 200 wide
    // over a button at 1900 would start at 1800 and is moved to 1719. If the bubble is wider than
    // the screen, its left edge stays visible, and qBound() still gets limits in the right order.
    const int furthest = qMax(screen.left(), screen.right() - bubble->width());
    bubble->move(qBound(screen.left(), centre.x() - bubble->width() / 2, furthest), top);
    bubble->show();
    track(QStringLiteral("button_name"), QStringLiteral("扫码输入网址"));
}

void BrowserWindowBase::onReceiveData()
{
    // Uploads with another tag carry no address. The bubble closes for them too, as it listens to
    // the same signal.
    if (m_uploadPhoto.getTag() != CommandUploadPhoto::AddressTag) {
        qInfo() << "tag error, url will be ignore";
        return;
    }
    const QString url
        = addressFromPhone(m_uploadPhoto.getAppendix(), m_uploadPhoto.getPhotoData(), m_requestUUid);
    if (url.isEmpty())
        return;
    setUrl(url);
    track(QStringLiteral("is_scancode"), true);
}

void BrowserWindowBase::showAddress(const QUrl &url)
{
    m_bar->addressLine()->showAddress(QString::fromUtf8(url.toEncoded(QUrl::FullyEncoded)));

    track(QStringLiteral("is_setup_website"), m_isSetupWebsite);
    m_isSetupWebsite = false;
    // Nobody having named a source counts as a bookmark, while "secondOpen" is sent as an empty
    // text. Others, such as the one from loadPage(), go out unchanged. Clearing it afterwards
    // keeps it from being credited to the next address.
    if (m_urlFrom.isEmpty())
        m_urlFrom = QStringLiteral("收藏");
    else if (m_urlFrom == QLatin1String("secondOpen"))
        m_urlFrom.clear();
    qInfo() << "website_source" << m_urlFrom;
    track(QStringLiteral("website_source"), m_urlFrom);
    m_urlFrom.clear();
}

void BrowserWindowBase::updateBookmarkButton()
{
    // Away from the start page, canAddBookmark() is false just for a marked page, so its opposite
    // lights the star. On the start page the star is hidden, and the second value doesn't matter.
    if (browser() && m_bar)
        m_bar->setBookmark(!isBookmarkPage(), !browser()->canAddBookmark());
}

// --- Tracking and tips

void BrowserWindowBase::track(const QString &key, const QVariant &value)
{
    if (m_webShowType != Web)
        return;
    const QPointer<Model> model = Model::getInstance();
    if (!model) {
        qInfo() << "model is null";
        return;
    }
    QMap<QString, QVariant> params;
    model->getCommonTrackParams(params);
    // Set after the common parameters, so these two win over common ones of the same name.
    params[key] = value;
    params[QStringLiteral("website_url")] = m_url;
    KvoTrack::instance()->track(QStringLiteral("BrowserBtnClick"), params);
}

// The browser reports added, removed and failed bookmarks through this.
void BrowserWindowBase::showBalloonTip(const QString &text)
{
    showTip(text);
}
