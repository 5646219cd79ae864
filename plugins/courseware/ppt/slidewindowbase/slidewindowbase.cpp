#include "slidewindowbase.h"

#include "common/boardinputrouter.h"
#include "common/playerkind.h"
#include "common/statusbytes.h"
#include "common/windowids.h"
#include "coursewarefiledetail/filedetail.h"
#include "ppt/deckvideo.h"
#include "ppt/ppterrorwidget.h"
#include "ppt/pptloadfailed.h"
#include "ppt/pptwebview/pptwebview.h"
#include "ppt/slideformbase.h"

#include <KvoBase/kvosettings.h>
#include <KvoBase/kvotrack.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/commoneventfilter.h>
#include <LinkEngine/model.h>
#include <LinkEngine/newfeature.h>

#include <QScopedValueRollback>
#include <QStackedWidget>

namespace {

constexpr int ThumbnailDelayMs = 2000;
const QString OnlineDocFeature = QStringLiteral("openEPPT");
const QString DeckColor = QStringLiteral("rgb(47,47,47)");

SharingWidget::WidgetType typeOfWindow(int playerKind)
{
    switch (playerKind) {
    case DeckV10:
        return SharingWidget::PptV10;
    case IpptDeck:
        return SharingWidget::Ippt;
    case EpptDeck:
        return SharingWidget::Eppt;
    default:
        return SharingWidget::H5Ppt;
    }
}

} // namespace

SlideWindowBase::SlideWindowBase(FileKey key, QWidget *parent, int playerKind)
    : SharingWidget(typeOfWindow(playerKind), key, parent, false)
    , m_playerKind(playerKind)
    , m_boardReservedEnabled(KvoSettings::instance(QString())
                                 ->getBackgroundConfig(QStringLiteral("EnableSettingPPTBoardReserved"), true)
                                 .toBool())
    , m_stack(new QStackedWidget(m_container))
    , m_errorWidget(new PptErrorWidget(m_stack))
{
    m_status.boardReserved = m_boardReservedEnabled;
    setWindowMargin({0, m_titleBarHeight, 0, m_bottomBarHeight});
    setHeightOfBars(m_titleBarHeight + m_bottomBarHeight);
    setBackground(DeckColor);
}

SlideWindowBase::~SlideWindowBase()
{
    if (m_createdEppt && isOnlineDoc())
        emit ImSignalObject::instance()->signalRefreshCloudDisk(); // it lists the new document
}

void SlideWindowBase::setUpForm(SlideFormBase *form)
{
    m_form = form;
    m_stack->addWidget(form);
    m_stack->addWidget(m_errorWidget);
    setFocusProxy(form);
    form->setFileKey(m_fileKey);
    form->setEClassroomMode(m_widgetMgr->isEClassroomMode());
    if (m_widgetMgr->isEClassroomMode())
        shadeFloatingTitle();

    connect(form, &SlideFormBase::signalStatusChanged, this, &SlideWindowBase::onPptStatusChanged);
    connect(form, &SlideFormBase::signalUpdatePptName, this, &SharingWidget::setFilename);
    connect(form, &SlideFormBase::signalPptReady, this, [this] { onReady(); });
    connect(form, &SlideFormBase::signalPptError, this, &SlideWindowBase::onLoadFailed);
    connect(form, &SlideFormBase::signalSetPageCount, this, [this](int total) { m_pageCount = total; });
    connect(form, &SlideFormBase::signalUserChangePage, this, &SlideWindowBase::onClearWhiteBoard);
    connect(form, &SlideFormBase::pageIndexChanged, this, &SlideWindowBase::onPageIndexChanged);
    connect(form, &SlideFormBase::trackOperator, this, &SlideWindowBase::trackOperation);
    connect(webview(), &PPTWebview::previewAndNoteInfoReady, this, &SlideWindowBase::updateNoteState);
    connect(webview(), &PPTWebview::playVideo, this, &SlideWindowBase::onPlayVideo);
    connect(this, &SharingWidget::ResolutionChanged, this, [this](bool isGesture) {
        trackOperation(isGesture ? QStringLiteral("双指缩放") : QStringLiteral("边框缩放"));
    });

    createWhiteBoard(webview()->renderPage());
    auto *sizes = new CommonEventFilter(webview(), QEvent::Resize, [](QEvent *) { return true; });
    webview()->installEventFilter(sizes);
    connect(sizes, &CommonEventFilter::eventTriggred, this, &SlideWindowBase::onWhiteboardParentResized);

    auto *router = new BoardInputRouter(m_whiteBoard, this);
    router->setPage(webview());
    router->setAlwaysOfPage([form](const QPoint &globalPos) { return form->isInPreviewArea(globalPos); });
}

PPTWebview *SlideWindowBase::webview() const
{
    return m_form->webview();
}

bool SlideWindowBase::isOnlineDoc() const
{
    return m_playerKind == EpptDeck;
}

// A new style reads the pictures of all buttons again.
void SlideWindowBase::setBackground(const QString &color)
{
    const QString style = QStringLiteral("QStackedWidget { background-color: %1; }").arg(color);
    if (m_stack->styleSheet() != style)
        m_stack->setStyleSheet(style);
}

void SlideWindowBase::onReady()
{
    setBackground(DeckColor);
    m_stack->setCurrentWidget(m_form);
    loadFileFinished(true, ThumbnailDelayMs);
}

void SlideWindowBase::onLoadFailed(int errorCode, const QString &errorMessage)
{
    trackLoadFailed(m_playerKind, m_fileKey.userFileId, errorCode, errorMessage, true);
    setBackground(QStringLiteral("white"));
    m_errorWidget->setErrorCode(errorCode);
    m_stack->setCurrentWidget(m_errorWidget);
}

// --- Following

void SlideWindowBase::onPptStatusChanged(const QString &status)
{
    // Two members who may both turn the slides must not send each other the same place for ever.
    if (status == m_status.player || m_isFollowing)
        return;
    m_status.player = status;
    if (isFollowed())
        sendStatus();
}

void SlideWindowBase::setStatus()
{
    const QScopedValueRollback<bool> following(m_isFollowing, true); // some players answer at once
    if (m_status.player.isEmpty())
        m_form->showPage(1);
    m_form->setStatus(m_status.player);
}

void SlideWindowBase::writeTail(StatusWriter &status)
{
    qInfo() << "statusMsg:" << m_status.player;
    m_status.write(status, isOnlineDoc());
    writeLast(status);
}

bool SlideWindowBase::readTail(StatusReader &status, const Received &received)
{
    const SlideStatus before = m_status;
    if (!m_status.read(status, isOnlineDoc()))
        return false;
    qInfo() << "statusMsg:" << m_status.player;
    // The address that the deck was opened from stays; a deck that had none gets it now.
    const QString address = m_status.address;
    if (!before.address.isEmpty())
        m_status.address = before.address;
    readLast(status);

    const SlideStatus now = m_status;
    const bool opens = received.isFirst || hasRestarted(before, now);
    if (opens) {
        if (address.isEmpty())
            createH5Ppt(fileId(), filename(), area(), now.pageCount);
        else
            createH5Ppt(fileId(), filename(), address, area(), now.pageCount, QString());
    } else if (before.address.isEmpty() && !address.isEmpty()) {
        loadDeck(address, QString());
    } else if (now.permissionInfo != before.permissionInfo && !webview()->isReady()) {
        loadOnlineDoc();
    }
    if (opens || isFollowed() || !webview()->isReady())
        setStatus();
    else
        m_status.player = before.player; // this member reads alone, and stays there
    return true;
}

KvoWebView *SlideWindowBase::pageWithSound() const
{
    return webview();
}

// --- Videos, notes, pen and usage

void SlideWindowBase::onPlayVideo(const QString &videoInfo)
{
    qInfo() << "@@@@@" << withoutQueries(videoInfo);
    const auto video = DeckVideo::read(videoInfo);
    if (!video)
        return;
    const QString videoId = WindowIds::SlideVideo + fileId()
        + video->path.mid(qMax(0, video->path.lastIndexOf(QLatin1Char('/'))));
    m_widgetMgr->openSlideVideo(videoId, *video);
    trackOperation(QStringLiteral("播放视频"));
}

void SlideWindowBase::updateNoteState()
{
    const quint64 localUid = Model::getLocalUserId();
    m_form->updateNoteNeedToShow((m_openerUid == localUid || localUid == 0) && m_authority);
}

void SlideWindowBase::setAuthority(bool authority)
{
    const bool isLost = getAuthority() && !authority;
    m_form->setEnabled(authority);
    if (!authority)
        m_form->hidePreviewList();
    SharingWidget::setAuthority(authority);
    updateNoteState();
    if (isLost && isFollowed())
        setStatus(); // the class won't hear of a turn just now
}

void SlideWindowBase::onPenPageUpButtonClicked()
{
    m_form->turnToPrevStep();
}

void SlideWindowBase::onPenPageUpButtonDblClicked()
{
    m_form->turnToPrevious();
}

void SlideWindowBase::onPenPageDownButtonClicked()
{
    m_form->turnToNextStep();
}

void SlideWindowBase::onPenPageDownButtonDblClicked()
{
    m_form->turnToNext();
}

void SlideWindowBase::onWatchedKeysReleased(QKeyEvent *event)
{
    if (!m_whiteBoard || m_whiteBoard->keyBlockCount() < 1)
        m_form->onWatchedKeysReleased(event);
}

QMap<QString, QVariant> SlideWindowBase::trackInfo()
{
    return {{QStringLiteral("page_count"), m_status.pageCount}};
}

void SlideWindowBase::trackOperation(const QString &operation)
{
    QMap<QString, QVariant> event;
    trackOperationNormalInfo(event);
    event.insert(QStringLiteral("operation_type"), operation);
    KvoTrack::instance()->track(QStringLiteral("PPTOperation"), event);
}

void SlideWindowBase::sendNewFeatureNotice()
{
    NewFeature::getInstance()->sendNewFeatureNotice(isOnlineDoc() ? OnlineDocFeature : QString());
}

void SlideWindowBase::clearNewFeatureNotice()
{
    NewFeature::getInstance()->clearNewFeatureNotice(isOnlineDoc() ? OnlineDocFeature : QString());
}
