/*
 * Builds the casting window in one of two roles and keeps it in step with the class. Who casts
 * gets a player area and a tool bar, who watches gets a DesktopSharePlayer; the pointers of the
 * other role stay null, and the methods tell the roles apart by that. A window opened here casts,
 * for others restoreRole decides from the received status. The playing state leaves through
 * writeTail and arrives through readTail, which makes a watcher's player start or stop. When the
 * window closes, it stops listening to the service first and then dismisses the devices.
 */
#include "kvomirrorwidget.h"

#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/windowids.h"
#include "livescreen/sharergone.h"
#include "mirror/casting/castplayerarea.h"
#include "mirror/casting/castsenderbar.h"
#include "mirror/casting/desktopshareplayer.h"
#include "mirror/guides/mirrorcodepage.h"

#include <KvoBase/aisignals.h>
#include <KvoUtils/kvocolor.h>
#include <KvoWidgets/elidedlabel.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <KvoWidgets/kvomirrorcontrol.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QHBoxLayout>

namespace {

constexpr QSize OpeningSize(900, 490); // of the content, in reference units
constexpr int ClassroomBarHeight = 48;
constexpr int SettleMs = 100; // after the last change of the size
constexpr uchar OrdinaryCast = 14; // types of the live screen
constexpr uchar OtherCast = 15;
const QString VoiceTool = QStringLiteral("screenprojectiontool");

// The live screen has a type of its own for mode 0; the other modes share one.
uchar shareTypeOf(uchar castMode)
{
    return castMode == 0 ? OrdinaryCast : OtherCast;
}

} // namespace

const QString KvoMirrorWidget::FileId = WindowIds::Casting;

// The role has to be settled before setAuthority and initTitleRow, because both look at m_toolBar,
// which only who casts has. The title bar enters the layout before either role adds its content,
// and so stays on top.
KvoMirrorWidget::KvoMirrorWidget(int castMode, bool openedHere, QWidget *parent,
    ClassroomInterface *classroom, const QByteArray &status, quint64 sourceUid, MOLE::MoleType moleType,
    uchar createClientId)
    : SharingWidget(KvoMirror, FileKey(), parent, false)
    , m_classroom(classroom)
    , m_castMode(uchar(castMode))
{
    qInfo() << "create KvoMirrorWidget";
    m_createClientID = createClientId;
    updateTitle();
    setFocusPolicy(Qt::ClickFocus);
    setWindowMargin({0, m_titleBarHeight, 0, 0});
    // A lock that fails is only logged, and the window opens all the same.
    if (m_classroom
        && !m_classroom->lockResource(PublicResource::ScreenProjection, ResourceOwnerType::CastingWindow))
        qWarning() << "classroomInterface()->lockResource failed";
    // Each change of the size starts the timer again, so the picture is fitted once, 100 ms after
    // the last change, and not at every step of a drag.
    m_resizeTimer.setSingleShot(true);
    m_resizeTimer.setInterval(SettleMs);
    connect(&m_resizeTimer, &QTimer::timeout, this, &KvoMirrorWidget::onResizeSettled);

    m_containerLayout->addWidget(m_titleBar);
    setFileId(FileId);
    setOriginalSize(OpeningSize);
    generateMinSize(OpeningSize.width(), 0);
    m_widgetMgr->setNewWidgetBasicInfo(this);
    if (openedHere) {
        setArea(QRect(m_widgetMgr->getWidgetInitPos(), OpeningSize));
        initAirPlayer();
    } else {
        restoreRole(status, sourceUid, moleType);
    }
    setWidgetMinimumSize();
    setAuthority(m_widgetMgr->hasAuthority());
    initTitleRow();

    const Model *model = Model::getInstance();
    connect(model, &Model::onlineStateChanged, this, &KvoMirrorWidget::onPersonOnlineStateChanged);
    connect(model, &Model::quitClassroomForSalve, this, &KvoMirrorWidget::onQuitClassroomForSalve);
    m_widgetMgr->showWidgetOnCreate(this);
    showGestureGuide(KvoGestureGuideWidget::Casting);
    emit AISignals::instance().toolStatus(VoiceTool, true);
}

KvoMirrorWidget::~KvoMirrorWidget()
{
    qInfo() << "destroy KvoMirrorWidget";
    // For a window that is deleted without having been closed. After dismissDevices this does
    // nothing.
    stopReceiving();
    if (m_classroom
        && !m_classroom->unLockResource(PublicResource::ScreenProjection, ResourceOwnerType::CastingWindow))
        qWarning() << "classroomInterface()->unLockResource failed";
    emit AISignals::instance().toolStatus(VoiceTool, false);
}

// Outside the electronic classroom the bar joins the existing title bar. Inside it, title and bar
// form a new row that takeBarIntoFrame receives. A watcher has no m_toolBar, so his row holds just
// the title.
void KvoMirrorWidget::initTitleRow()
{
    if (!m_widgetMgr->isEClassroomMode()) {
        if (m_toolBar)
            static_cast<QHBoxLayout *>(m_titleBar->layout())->insertWidget(2, m_toolBar);
        return;
    }
    m_floatingTitleLabel->setFixedHeight(ClassroomBarHeight);
    m_floatingTitleLabel->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    m_floatingTitleLabel->setStyleSheet(
        QStringLiteral("color:%1; padding-left:12px; ").arg(KvoColor::toString(KvoColor::textColor(2))));
    m_floatingTitleLabel->show();
    auto *titleRow = new QHBoxLayout;
    titleRow->setSpacing(12);
    titleRow->setContentsMargins(0, 0, 0, 0);
    titleRow->addWidget(m_floatingTitleLabel);
    if (m_toolBar)
        titleRow->addWidget(m_toolBar);
    takeBarIntoFrame(titleRow);
    for (QWidget *bar : {m_controlWidget.data(), m_dragWidget.data()})
        bar->setStyleSheet(QStringLiteral("background-color:#212121;"));
}

// Calls the base class on purpose: the override below only stores a name and would leave the title
// as it is.
void KvoMirrorWidget::updateTitle()
{
    SharingWidget::setFilename(trId("ID_ButtonMirror_MirrorTool"));
}

// The window is called the same in every language of the class.
void KvoMirrorWidget::setFilename(QString name)
{
    m_filename = name;
}

// The picture passed in is ignored; the window has a fixed one.
void KvoMirrorWidget::setThumbnail(const QPixmap &)
{
    SharingWidget::setThumbnail(
        QPixmap(QStringLiteral(":/WebShareWidget/images/WebShareWidget/webthumbmirror.png")));
}

// Without it nothing reaches the class, nor while the line is broken: then the class hears it now.
void KvoMirrorWidget::setAuthority(bool authority)
{
    // The base class has to know the new authority before tellPlaying asks whether the class can
    // hear this window.
    SharingWidget::setAuthority(authority);
    if (m_toolBar && m_playing != m_toldPlaying)
        tellPlaying();
}

void KvoMirrorWidget::resizeEvent(QResizeEvent *event)
{
    SharingWidget::resizeEvent(event);
    // Reported at every step, while the fitting in onResizeSettled waits for the timer.
    reportOutputSize();
    m_resizeTimer.start();
}

void KvoMirrorWidget::showEvent(QShowEvent *event)
{
    SharingWidget::showEvent(event);
    reportOutputSize();
    m_resizeTimer.start();
}

void KvoMirrorWidget::onResizeSettled()
{
    // Who watches has no player area, and his timer ends here without effect.
    if (m_playerParent)
        m_playerParent->fit(size());
}

// --- What the class shares

void KvoMirrorWidget::writeTail(StatusWriter &status)
{
    // readTail reads these two values in the same order, so a change here needs the same change
    // there. A watcher writes whether his player runs, which is false while the opener is offline
    // even if m_playing is true.
    status.boolean(m_desktopPlayer ? m_desktopPlayer->isPlaying() : m_playing).uint8(m_castMode);
}

bool KvoMirrorWidget::readTail(StatusReader &status, const Received &)
{
    // Has to be read before the mode, which is the next byte.
    const bool isPlaying = status.uint8() != 0;
    const auto model = Model::getInstance();
    const uchar castMode = castModeAfter(
        m_castMode, status.uint8(), model && model->getCommandClassroomState()->isSlaveClassroom());
    // exchange stores the new mode and returns the old one. On a change the player must stop:
    // startPlay returns early for a uid that already plays, and the new share type would not be
    // used. follow starts it again below.
    if (std::exchange(m_castMode, castMode) != castMode && m_desktopPlayer) {
        m_desktopPlayer->stopPlay();
        m_desktopPlayer->setShareType(shareTypeOf(castMode));
    }
    updateTitle();
    if (m_desktopPlayer) {
        // Set before follow, which decides by it.
        m_playing = isPlaying;
        follow();
    } else if (m_toolBar && isPlaying != m_playing) {
        // A member who moved the window while this line was broken saw nothing in it, and has said so.
        m_toldPlaying = isPlaying;
        // Sends this window's own state again. If a screen is cast here and the status said false,
        // m_toldPlaying is now false, and the class is told true.
        tellPlaying();
    }
    return true;
}

// --- Who casts, and who watches

void KvoMirrorWidget::restoreRole(const QByteArray &status, quint64 sourceUid, MOLE::MoleType moleType)
{
    // A watcher reads the status twice. The first pass supplies the opener, by whom the role is
    // chosen, and the mode that the player is created with. The second one then reaches the new
    // player through readTail. bytes is filled again so that both passes start from the same
    // content.
    QByteArray bytes = status;
    restoreStatusFromByteArray(bytes, sourceUid, moleType);

    const auto model = Model::getInstance();
    const CastRole role = castRoleOf({m_openerUid, m_createClientID},
        {Model::getLocalUserId(), model->getClientID()}, model->getOtherClientID(m_openerUid));
    if (role == CastRole::Watch) {
        createDesktopPlayer();
        bytes = status;
        restoreStatusFromByteArray(bytes, sourceUid, moleType);
        return;
    }
    initAirPlayer();
    // Waits for the event loop, so that the constructor is done before anything about the taking
    // over is sent.
    if (role == CastRole::TakeOver)
        QTimer::singleShot(0, this, &KvoMirrorWidget::adoptWindow);
}

void KvoMirrorWidget::adoptWindow()
{
    // These two still go out under the old client's id, so they must come before m_createClientID
    // changes. m_closeSent is then reset, as this window lives on and its own closing has yet to
    // be sent. The last call sends a status under the new id.
    sendSharingExtensionInfo(true);
    sendClosed(); // the others close the window of the old client
    m_createClientID = Model::getInstance()->getClientID();
    m_closeSent = false;
    setPlayState(m_playing);
}

// --- For who watches

void KvoMirrorWidget::createDesktopPlayer()
{
    m_desktopPlayer = new DesktopSharePlayer(shareTypeOf(m_castMode), this);
    m_containerLayout->addWidget(m_desktopPlayer);
    (new SharerGone(m_desktopPlayer))->watch(m_openerUid, m_createClientID);
    connect(this, &SharingWidget::contentPressed, m_desktopPlayer,
        [this] { explainPicture(m_desktopPlayer, m_openerUid, trId("ID_Mirror_OnlyWatched")); });
}

// Safe to repeat: for a member who already plays, startPlay changes nothing. The opener must be
// online with the very client that opened the window.
void KvoMirrorWidget::follow()
{
    const bool isThere = Model::getInstance()->isOnline(m_openerUid, m_createClientID);
    if (m_playing && isThere)
        m_desktopPlayer->startPlay(m_openerUid);
    else
        m_desktopPlayer->stopPlay();
}

void KvoMirrorWidget::onPersonOnlineStateChanged(qulonglong uid)
{
    qInfo() << uid;
    // Other members coming or going do not matter, nor does any of this to who casts.
    if (m_desktopPlayer && uid == m_openerUid)
        follow();
}

void KvoMirrorWidget::onQuitClassroomForSalve(qulonglong uid, uchar clientId)
{
    qInfo() << uid << clientId << "opened by" << m_openerUid << m_createClientID;
    // Both must match, as the opener may be in the class with a second client that stays.
    if (m_desktopPlayer && uid == m_openerUid && clientId == m_createClientID)
        m_desktopPlayer->stopPlay();
}

// --- Closing

QString KvoMirrorWidget::lossOfOthers() const
{
    // An empty text means that nobody else loses anything by the closing.
    return isShownByAnother() && m_playing ? trId("ID_Close_ConnectedDevice") : QString();
}

void KvoMirrorWidget::endContent()
{
    dismissDevices();
}

void KvoMirrorWidget::onClosedBy(quint64)
{
    dismissDevices();
}

void KvoMirrorWidget::dismissDevices()
{
    // Leaves here for who watches, and for a second call when endContent and onClosedBy both come.
    if (!m_isReceiving)
        return;
    // Done before the devices are sent away, so that their leaving no longer reaches the window
    // and makes it send another status.
    stopReceiving();
    KvoMirrorControl::instance()->dismissDevices();
}
