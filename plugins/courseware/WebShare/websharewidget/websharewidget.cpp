/*
 * Runs the window with one shared page, on both sides: the member who browses has m_sender, those
 * who watch have m_receiver. A window starts either with init, or with the first status that
 * readTail gets; both call initBasicInfo before they build the page. Afterwards the browser
 * reports each new address to urlChangedSlot, which keeps m_url and sends the status, and readTail
 * takes it over on the watching side. The game saver exists only for games, so the code tests for
 * it before each use.
 */
#include "websharewidget.h"

#include "common/boardinputrouter.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/unsavedwork.h"
#include "sharingwidgetmgr/windowfactory.h"
#include "WebShare/browserbar.h"
#include "WebShare/fingerscroll.h"
#include "WebShare/sharedaddress.h"
#include "WebShare/sharedgamesaver.h"
#include "WebShare/websharereceiver.h"
#include "WebShare/websharesearchlineedit.h"
#include "WebShare/websharesender.h"

#include <KvoBase/aisignals.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>

#include <QPushButton>
#include <QUrlQuery>
#include <QVBoxLayout>

namespace {

constexpr char StartPath[] = "/client/bookmark/index_room/";

// Runs when the program or library is loaded, and enters this window in the factory. A received
// window starts as Web with an empty key; readTail sets its show type from the status.
const bool registered = WindowFactory::add(SharingWidget::WebShare,
    {"web", WindowKind::ShowsItsName | WindowKind::PressedOn}, [](const WindowFactory::Received &window) {
        return new WebShareWidget(FileKey(), Web, window.parent());
    });

// Empty for whatever isn't an experiment; the constructor and the destructor then report nothing
// to the assistant.
QString experimentOf(int showType)
{
    switch (showType) {
    case PhysicsExperiment:
        return QStringLiteral("physicalexperiments");
    case ChemistryExperiment:
        return QStringLiteral("chemicalexperiments");
    default:
        return QString();
    }
}

const char *thumbnailOf(int showType)
{
    switch (showType) {
    case PhysicsExperiment:
        return "webthumbphysical";
    case ChemistryExperiment:
        return "webthumbchemical";
    case Edlink:
        return "webthumbedlink";
    case MultWeb:
        return "webthumbmultweb";
    default:
        return "webthumbweb";
    }
}

// What the code editor shows of a page that is being written.
bool isCodePreview(const QUrl &url)
{
    // Both conditions count: a local file with "source=codePreview" in its query is a preview, a
    // web page with the same query isn't.
    return url.isLocalFile()
        && QUrlQuery(url).queryItemValue(QStringLiteral("source")) == QLatin1String("codePreview");
}

} // namespace

WebShareWidget::WebShareWidget(const FileKey &fileKey, WebShowType showType, QWidget *parent)
    : BrowserWindowBase(WebShare, fileKey, showType, StartPath, parent)
    , m_contentWidget(new QWidget(this))
{
    auto *layout = new QVBoxLayout(m_contentWidget);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    m_containerLayout->addWidget(m_contentWidget);
    m_canSendStatus = !isLocal();

    setFilename(fileKey.fileName);
    connectAssistant();
    if (!experimentOf(showType).isEmpty())
        emit AISignals::instance().toolStatus(experimentOf(showType), true);
}

WebShareWidget::~WebShareWidget()
{
    if (!experimentOf(m_webShowType).isEmpty())
        emit AISignals::instance().toolStatus(experimentOf(m_webShowType), false);
}

void WebShareWidget::connectAssistant()
{
    // An empty list means every show type. The type is compared when the signal comes and not
    // here, since a received status can still change it. Requests to open are ignored.
    const auto closeOnly = [this](std::initializer_list<WebShowType> types) {
        const QList<WebShowType> meant(types);
        return [this, meant](bool open, bool &, QString &) {
            if (!open && (meant.isEmpty() || meant.contains(webShowType())))
                onCloseTriggered();
        };
    };
    const AISignals *assistant = &AISignals::instance();
    connect(assistant, &AISignals::controlBrowser, this, closeOnly({}));
    connect(assistant, &AISignals::controlPhysical, this, closeOnly({PhysicsExperiment}));
    connect(assistant, &AISignals::controlChemistry, this, closeOnly({ChemistryExperiment}));
}

BookmarkBrowserBase *WebShareWidget::browser() const
{
    return m_sender;
}

// --- Opening

void WebShareWidget::init(
    const QString &fileId, const QRect &area, const QString &url, bool isHideAddressBar, bool)
{
    initBasicInfo(fileId, area);
    m_url = url;
    m_isHideAddressBar = isHideAddressBar;
    // The status contains the address and the flag for the address bar, so both are set before it
    // is sent.
    sendStatus();
    initWebContent();
    // The saver is made within initWebContent, hence the order. For a game it gives the address to
    // load; other pages load the one that was passed in.
    setUrl(m_gameSaver ? m_gameSaver->begin(url).toString() : url);
}

void WebShareWidget::initBasicInfo(const QString &fileId, const QRect &area)
{
    setFileId(fileId);
    // A game is called after its file. For the others the base class is called directly, because
    // this class's own setFilename would only store the name and not show it.
    if (isEgame())
        setFilename(filename());
    else
        SharingWidget::setFilename(trId("ID_WebShare_Browser"));
    setArea(area);
    if (m_webShowType == Web)
        generateMinSize(320, 592);
    else
        generateMinSize(592, 0);
    regWhiteBoard();
    m_widgetMgr->showWidgetOnCreate(this);
}

void WebShareWidget::initWebContent()
{
    // Deleted later and not at once: a takeover is started from the receiver, which may still be
    // running the call.
    if (m_receiver)
        m_receiver->deleteLater();
    m_sender = new WebShareSender(this, m_contentWidget);
    m_contentWidget->layout()->addWidget(m_sender);
    createWebWhiteBoard(m_sender);
    // createWebWhiteBoard has just made the router, without a page. Only a window that browses
    // gives it one; on the watching side it stays without.
    m_router->setPage(m_sender->webView());
    new FingerScroll(m_whiteBoard, m_sender->webView(), m_router);
    connect(m_router, &BoardInputRouter::routed, this, &WebShareWidget::leaveFingersToPage);
    // Called once by hand for the state that the router has already; the connection serves later
    // changes.
    leaveFingersToPage(m_router->isForPage());

    // From here on the code uses the bar, and the sound box and the game's buttons are put into
    // it, so it has to be built before them.
    buildBar(new WebShareSearchLineEdit(this));
    connectBrowser();
    allowFind(m_webShowType == Web || m_webShowType == Edlink);
    m_bar->applyAddressBarVisibility(!m_isHideAddressBar);
    connect(m_bar->button(BrowserBar::Home), &QPushButton::clicked, this, [this] {
        // An empty address makes setUrl go to the start page.
        setUrl(QString());
        sendStatus();
        track(QStringLiteral("button_name"), QStringLiteral("返回桌面"));
    });

    addShareSoundBox();
    if (isEgame())
        initGame();
    if (!isLocal())
        m_sender->initCapture();
}

void WebShareWidget::createReceiverPage()
{
    // The reverse of initWebContent: the browser goes, and a picture of the opener's page takes
    // its place in the same layout.
    if (m_sender)
        m_sender->deleteLater();
    m_receiver = new WebShareReceiver(this, m_contentWidget);
    m_receiver->setShowLoading(true);
    m_contentWidget->layout()->addWidget(m_receiver);
    if (const QPointer<Model> model = Model::getInstance())
        m_receiver->setSharePerson(m_openerUid, m_createClientID, model->getClientID());
    connect(this, &SharingWidget::contentPressed, m_receiver,
        [this] { explainPicture(m_receiver, m_openerUid); });
}

void WebShareWidget::setUrl(QString url)
{
    if (!m_sender)
        return;
    const QUrl address = QUrl::fromUserInput(url); // a host with a port looks like a scheme
    // Three outcomes: a local file is loaded in its normalized form, anything with a host is
    // loaded as a web address, and the rest, the empty text included, leads to the start page. For
    // a web address m_url keeps the text as given until urlChangedSlot replaces it.
    if (address.isLocalFile()) {
        m_url = address.toString();
        m_sender->loadUrl(m_url);
    } else if (!address.host().isEmpty()) {
        m_url = url;
        m_sender->loadUrl(address.toString());
    } else {
        m_url = startAddress();
        m_sender->loadUrl(m_url);
    }
}

void WebShareWidget::openEda(const QString &content)
{
    m_widgetMgr->openEdaByWebShare(content);
}

bool WebShareWidget::mayTakeOver() const
{
    return m_authority && !isEgame(); // its moves are at who has opened it
}

// Its opener may still be there, and only watch: his page goes, and what he has typed there.
void WebShareWidget::takeOver()
{
    const QPointer<Model> model = Model::getInstance();
    const QPointer<WebShareWidget> self(this);
    if (model && losesEntries()) {
        const QString question = trId("ID_WebShare_GoOnLosesEntries").arg(model->getUserName(m_openerUid));
        // Much can happen while the question is open: the window may be deleted or closed, or the
        // right to take over withdrawn. So all of it is tested again, and self comes first because
        // the tests after it use members.
        if (!ThemeMessageBox<0>::acceptsLoss(this, question) || !self || hasClosed() || !mayTakeOver())
            return;
    }
    BrowserWindowBase::takeOver();
}

// On the start page there are only addresses, and games keep how far one has come.
bool WebShareWidget::hasPageForAll() const
{
    // An empty m_url counts as the start page, since urlChangedSlot clears it there.
    const bool isStartPage = m_url.isEmpty() || m_url.contains(QLatin1String(StartPath));
    return !isStartPage && !isEgame();
}

void WebShareWidget::loadPage()
{
    BrowserWindowBase::loadPage();
    sendStatus();
}

void WebShareWidget::urlChangedSlot(const QUrl &url)
{
    // A preview shows its address in the line and goes no further: m_url, the bookmark button and
    // the status stay as they were.
    if (isCodePreview(url)) {
        m_bar->addressLine()->showAddress(QString::fromUtf8(url.toEncoded(QUrl::FullyEncoded)));
        return;
    }
    // The start page shows an empty line, and with m_url cleared the status no longer carries the
    // address of the page before.
    if (isBookmarkPage()) {
        m_bar->addressLine()->showAddress(QString());
        m_url.clear();
        m_urlFrom.clear();
    } else {
        m_url = url.url();
        showAddress(url);
    }
    updateBookmarkButton();
    sendStatus();
}

// --- Status

void WebShareWidget::writeTail(StatusWriter &status)
{
    // The order is the format: readTail reads the address, the address bar and the sound in the
    // same sequence. The show type has no field of its own but travels within the address.
    status.text(SharedAddress::withShowType(m_url, m_webShowType))
        .boolean(m_isHideAddressBar)
        .boolean(m_isShareAudio);
}

bool WebShareWidget::readTail(StatusReader &status, const Received &received)
{
    const QString address = status.text();
    // A status may end after the address or after the first flag. What is missing keeps its
    // present value, so a short status doesn't switch anything.
    const bool isHideAddressBar = status.atEnd() ? m_isHideAddressBar : status.boolean();
    const bool isShareAudio = status.atEnd() ? m_isShareAudio : status.boolean();
    if (!status.ok())
        return false;
    if (m_sender) { // this member browses, perhaps on while the line was broken
        // A member with a browser doesn't take over what the status says. If it comes after a
        // break and names another address than the one open here, the class is sent the present
        // state instead.
        if (received.isBack && address != SharedAddress::withShowType(m_url, m_webShowType))
            sendStatus();
        return true;
    }

    m_url = SharedAddress::withoutShowType(address);
    m_isHideAddressBar = isHideAddressBar;
    m_isShareAudio = isShareAudio;
    const int showType = SharedAddress::showType(address, m_webShowType);
    // Show types outside the range from Web up to, but without, LocalOnly are ignored, and the
    // window keeps the type it had.
    if (showType >= Web && showType < LocalOnly)
        m_webShowType = showType;
    // The page is built once, with the first status. Later ones only update the fields above.
    if (!received.isFirst)
        return true;

    // Has to follow the show type, by which it chooses the window's name and smallest size.
    initBasicInfo(fileId(), area());
    if (isOwn()) { // this member is back in the class
        m_urlFrom = QStringLiteral("secondOpen");
        initWebContent();
        setUrl(SharedAddress::fromOutside(m_url));
        // By now the page has been requested, and the saver that initWebContent made gets the
        // browser's address, to go on with a game that was under way.
        if (m_gameSaver)
            m_gameSaver->resume(m_sender->webView()->url());
    } else {
        createReceiverPage();
    }
    return true;
}

// --- Window

void WebShareWidget::setAuthority(bool authority)
{
    // A local window isn't shared, so its user may operate it whatever the class allows.
    const bool mayOperate = authority || isLocal();
    setEnabled(mayOperate);
    SharingWidget::setAuthority(mayOperate);
}

void WebShareWidget::settle(const std::function<void()> &then)
{
    // Without a game there is nothing to save, and the call comes at once. With one it may come
    // later or be dropped, so callers must not rely on it having run when this returns.
    if (m_gameSaver)
        m_gameSaver->settle(then);
    else
        then();
}

void WebShareWidget::keepWork()
{
    if (!manager() || !m_gameSaver || !m_gameSaver->isChanged())
        return;
    // Unlike settle, this goes ahead without waiting for an answer; the user is told afterwards
    // whether it worked.
    const bool isKept = m_gameSaver->keepUnsaved();
    UnsavedWork::tellWhetherKept(manager()->window(), filename(), isKept, m_gameSaver->keptAs());
}

void WebShareWidget::resizeEvent(QResizeEvent *event)
{
    SharingWidget::resizeEvent(event);
    if (m_gameSaver)
        m_gameSaver->placeSaveTip();
    recaculateRenderMargin();
}

// The bar keeps its height in a larger classroom: the page keeps its proportions all the same.
void WebShareWidget::recaculateRenderMargin()
{
    // For a bar of 42 pixels and a ratio of 1.5, spare is 21: 10 go above the page and 11 below,
    // so the odd pixel isn't lost. A ratio below 1 gives 0 and no negative margin. In the mode for
    // wide classrooms both margins are 0.
    const int spare = qMax(0, qRound((m_widgetMgr->scaleRatio() - 1) * m_titleBarHeight));
    const int top = m_widgetMgr->isEClassroomMode() ? 0 : spare / 2;
    m_contentWidget->layout()->setContentsMargins(
        0, top, 0, m_widgetMgr->isEClassroomMode() ? 0 : spare - top);
}

QPixmap WebShareWidget::captureContent()
{
    return m_contentWidget->grab();
}

void WebShareWidget::setThumbnail(const QPixmap &thumbnail)
{
    const QPixmap fixed(QStringLiteral(":/WebShareWidget/images/WebShareWidget/")
        + QLatin1String(thumbnailOf(m_webShowType)) + QStringLiteral(".png"));
    // The fixed picture of the show type comes first; the captured one is used only if that
    // picture can't be loaded.
    SharingWidget::setThumbnail(fixed.isNull() ? thumbnail : fixed);
}

QString WebShareWidget::getDockItemName() const
{
    // Tested before the show type, because a file with the game's suffix makes the window a game
    // whatever its type is.
    if (isEgame())
        return filename();
    switch (m_webShowType) {
    case PhysicsExperiment:
        return trId("ID_ButtonPhysical_PhysicsExperiment");
    case ChemistryExperiment:
        return trId("ID_ButtonChemistry_ChemistryExperiment");
    case MultWeb:
        return trId("ID_Mult_WebShare_Browser");
    case Titled:
        return filename();
    default:
        return trId("ID_WebShare_Browser");
    }
}
