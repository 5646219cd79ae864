#include "multwebsharewidget.h"

#include "common/edupageconfig.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "livescreen/websharereceiverwidgetbase.h"
#include "MultWebShare/multwebsharesender.h"
#include "sharingwidgetmgr/windowfactory.h"
#include "WebShare/browserbar.h"
#include "WebShare/sharedaddress.h"

#include <KvoBase/aisignals.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/kvowebview.h>
#include <KvoWidgets/windowshareevents.h>
#include <LinkEngine/commandusersettings.h>
#include <LinkEngine/model.h>
#include <LinkEngine/newfeature.h>

#include <QDebug>
#include <QStackedWidget>
#include <QVBoxLayout>

namespace {

constexpr char StartPath[] = "/client/basic/guide/favorite/";
constexpr int ChoosingMs = 500;
const QString FeatureKey = QStringLiteral("openMultWebShare");
const QString AssistantTool = QStringLiteral("multidirectionalbrowser");

const bool registered = WindowFactory::add(SharingWidget::MultWebShare,
    {"multwebshare", WindowKind::ShowsItsName | WindowKind::PressedOn, "", 34},
    [](const WindowFactory::Received &window) {
        return new MultWebShareWidget(FileKey(), MultWeb, window.parent());
    });

// Courseware that names a page in a text of its own. Empty when it makes no sense.
QString praseEdxUrl(const QString &json)
{
    const EduPageVisit visit = EduPageVisit::current(Model::getLocalUserId());
    EduPageConfig page;
    const bool isValid = page.validateJson(json, visit);
    qInfo() << "praseEdxUrl valid:" << isValid;
    return isValid ? page.urlFor(visit).toString() : QString();
}

} // namespace

MultWebShareWidget::MultWebShareWidget(const FileKey &fileKey, WebShowType showType, QWidget *parent)
    : BrowserWindowBase(MultWebShare, fileKey, showType, StartPath, parent)
    , m_pageStack(new QStackedWidget(this))
    , m_recvUid(KvoEngine::CoreEngine::instance()->userId())
{
    m_containerLayout->addWidget(m_pageStack);
    m_choosing.setSingleShot(true);
    m_choosing.setInterval(ChoosingMs);
    connect(&m_choosing, &QTimer::timeout, this, &MultWebShareWidget::onChangeRecvUid);
    if (const QPointer<Model> model = Model::getInstance()) {
        connect(model, &Model::onlineStateChanged, this, &MultWebShareWidget::onPersonOnlineChanged);
        connect(model->getCommandUserSettings().get(), &CommandUserSettings::authorizeStateChanged, this,
            [this](quint64 uid) {
                if (uid == m_openerUid) // now others may lead
                    setAuthority(getAuthority());
            });
    }
    connect(&AISignals::instance(), &AISignals::controlMultWebShare, this,
        &MultWebShareWidget::onControlMultWebShare);
    emit AISignals::instance().toolStatus(AssistantTool, true);
}

MultWebShareWidget::~MultWebShareWidget()
{
    NewFeature::getInstance()->clearNewFeatureNotice(FeatureKey);
    emit AISignals::instance().toolStatus(AssistantTool, false);
}

void MultWebShareWidget::sendNewFeatureNotice()
{
    NewFeature::getInstance()->sendNewFeatureNotice(FeatureKey);
}

BookmarkBrowserBase *MultWebShareWidget::browser() const
{
    return m_sender;
}

// --- Opening

void MultWebShareWidget::init(
    const QString &fileId, const QRect &area, const QString &address, bool isHideAddressBar, bool)
{
    const QString url = m_webShowType == Edx ? praseEdxUrl(address) : address;
    initBasicInfo(fileId, area);
    m_url = url;
    m_isHideAddressBar = isHideAddressBar;
    sendStatus();
    initPages();
    initTitleBar();
    showOwnPage(true);
    setUrl(url);
}

void MultWebShareWidget::initBasicInfo(const QString &fileId, const QRect &area)
{
    setFileId(fileId);
    SharingWidget::setFilename(trId("ID_Mult_WebShare_Browser"));
    setArea(area);
    generateMinSize(320, 680);
    m_widgetMgr->showWidgetOnCreate(this);
}

void MultWebShareWidget::initPages()
{
    m_sender = new MultWebShareSender(this, m_pageStack);
    m_pageStack->addWidget(m_sender);
    m_eventReceiver = new WindowShareEventReceiver(m_sender->webView(), 0);

    m_receiver = new WebShareReceiverWidgetBase(m_pageStack);
    m_receiver->setObjectName(QStringLiteral("watchedPage"));
    m_receiver->initPlayer(new QVBoxLayout(m_receiver))->show();
    m_receiver->setShowLoading(true);
    m_receiver->setAttribute(Qt::WA_InputMethodEnabled);
    m_receiver->offerToGoOn([this] { return mayTakeOver(); }, [this] { takeOver(); }, true);
    m_pageStack->addWidget(m_receiver);
    connect(this, &SharingWidget::contentPressed, m_receiver, [this] {
        if (!isOwn())
            explainPicture(m_receiver, m_openerUid, trId("ID_SharingWidget_OnlyWatched"));
    });
    m_eventSender = new WindowShareEventSender(m_receiver, 0, 0);
    m_eventSender->setPictureRect([this] {
        const QWidget *player = m_receiver->playerWidget();
        return m_receiver->pictureRect().translated(player->mapTo(m_receiver, QPoint()));
    });
    connect(m_eventSender, &WindowShareEventSender::eventReady, this, [this](const QByteArray &event) {
        m_input = event;
        sendSharingInfo(MOLE::AntMove);
    });
}

void MultWebShareWidget::setUrl(QString url)
{
    if (!m_sender)
        return;
    if (!url.isEmpty())
        m_sender->loadUrl(SharedAddress::fromOutside(url));
    else if (isOwn())
        m_sender->loadUrl(startAddress());
    setAddressLineExpanded(false);
}

// --- Status

void MultWebShareWidget::writeTail(StatusWriter &status)
{
    status.text(m_url)
        .boolean(m_isHideAddressBar)
        .boolean(m_isShareAudio)
        .int32(m_shareStatus)
        .uint64(m_recvUid);
}

bool MultWebShareWidget::readTail(StatusReader &status, const Received &received)
{
    const QString url = status.text();
    const bool isHideAddressBar = status.atEnd() ? m_isHideAddressBar : status.boolean();
    const bool isShareAudio = status.atEnd() ? m_isShareAudio : status.boolean();
    const int shareStatus = status.atEnd() ? m_shareStatus : status.int32();
    const quint64 shownBefore = received.isFirst ? m_openerUid : m_recvUid;
    const quint64 shownUid = status.atEnd() ? shownBefore : status.uint64();
    if (!status.ok() || shareStatus < PracticeView::None || shareStatus > PracticeView::PractisingAgain)
        return false;

    if (!received.isFirst && isOwn()) {
        // A member who moves the window may not know the latest, and latecomers get that member's status.
        if (url != m_url || shareStatus != m_shareStatus || shownUid != m_recvUid)
            sendStatus();
        return true;
    }
    if (!received.isFirst && !received.isBack && received.sourceUid != m_openerUid)
        return true; // only the opener leads the practice

    const int stateBefore = received.isFirst ? int(PracticeView::Unknown) : m_shareStatus;
    qInfo() << "m_shareStatus" << shareStatus << shownUid << stateBefore;
    if (received.isFirst || shareStatus != PracticeView::Paused)
        m_url = url; // in a pause the opener browses, and nobody's answers go for that
    m_isHideAddressBar = isHideAddressBar;
    m_isShareAudio = isShareAudio;
    m_shareStatus = shareStatus;
    m_recvUid = shownUid;
    if (received.isFirst) {
        initBasicInfo(fileId(), area());
        initPages();
        if (isOwn()) {
            m_urlFrom = QStringLiteral("secondOpen");
            initTitleBar();
            setUrl(m_url);
            resumePractice();
            if (received.sourceUid != m_openerUid)
                sendNews(); // others follow only the member who leads
            return true;
        }
        initReceiverNavigationBar();
    }
    applyPractice(stateBefore);
    return true;
}

// What the teacher does with the page that all watch.
QByteArray MultWebShareWidget::writeEdits(MOLE::MoleType type)
{
    return type == MOLE::AntMove ? m_input : QByteArray();
}

void MultWebShareWidget::readEdits(const QByteArray &data, quint64 sourceUid, MOLE::MoleType type)
{
    const bool isWatched = m_sender && m_sender->isCapturing() && !isMyOpen();
    if (type == MOLE::AntMove && isWatched && sourceUid == m_openerUid)
        m_eventReceiver->replay(data);
}

// --- Window

void MultWebShareWidget::setAuthority(bool authority)
{
    SharingWidget::setAuthority(authority);
    updateOperateState();
}

void MultWebShareWidget::onFullScreenTriggered()
{
    if (canOperationWidget())
        SharingWidget::onFullScreenTriggered();
}

bool MultWebShareWidget::mustStay()
{
    if (SharingWidget::mustStay())
        return true;
    if (canOperationWidget() && isNotPracticing())
        return false;
    tellWhyItStays();
    return true;
}

void MultWebShareWidget::tellWhyItStays()
{
    if (isVisible())
        showBalloonTip(whyItStays());
    else
        emit manager()->extendFileToast(whyItStays());
}

QString MultWebShareWidget::closingQuestion() const
{
    return hasStudentsPages() ? trId("ID_Close_Students_Pages") : SharingWidget::closingQuestion();
}

QPixmap MultWebShareWidget::captureContent()
{
    return m_pageStack->grab();
}

void MultWebShareWidget::setThumbnail(const QPixmap &)
{
    SharingWidget::setThumbnail(
        QPixmap(QStringLiteral(":/WebShareWidget/images/WebShareWidget/webthumbmultweb.png")));
}
