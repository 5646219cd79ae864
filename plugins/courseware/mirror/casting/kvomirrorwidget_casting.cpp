// The casting window of the member who has opened it: devices cast to it.

#include "castplayerarea.h"
#include "castsenderbar.h"
#include "common/classtrack.h"
#include "kvomirrorwidget.h"
#include "mirror/guides/kvomirrorsettingwidget.h"
#include "mirror/guides/mirrorcodepage.h"
#include "mirror/guides/pcmirrorsubpage.h"

#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/castaddress.h>
#include <KvoWidgets/kvomirrorcontrol.h>
#include <LinkEngine/model.h>
#include <LinkEngine/shareaudioinfo.h>

#include <QDebug>
#include <QScreen>
#include <QtEndian>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

constexpr double FullClassroom = 1920; // in which the popups have their full size
constexpr double SmallestRatio = 0.8; // below, their text can't be read
constexpr QSizeF PopupSize(365, 430);
constexpr int GapAbove = 25;
constexpr int GapBelow = 20;
constexpr int GapAtEdge = 10;
constexpr int LastImageMs = 100; // the last picture stays that long after its device has left
constexpr int BarHeight = 30; // for its buttons
constexpr int BarHeightWithTabs = 40;

} // namespace

// The order matters: initCheckBtns makes the bar and the settings, and connectMirrorControl needs
// both the bar and the player area as receivers. The voice commands come last, as they reach into
// all of these.
void KvoMirrorWidget::initAirPlayer()
{
    initCheckBtns();
    m_playerParent = new CastPlayerArea(this);
    m_containerLayout->addWidget(m_playerParent);
    connectMirrorControl();
    initVoiceControl();
}

// All signals are connected before init() is called, so that nothing it may emit is lost. Pictures
// go straight to the player area and added devices straight to the bar; what touches more than one
// part passes through this window.
void KvoMirrorWidget::connectMirrorControl()
{
    KvoMirrorControl *control = KvoMirrorControl::instance();
    connect(control, &KvoMirrorControl::serverStarted, this, &KvoMirrorWidget::onServerStarted);
    connect(control, &KvoMirrorControl::error, this, &KvoMirrorWidget::onError);
    connect(control, &KvoMirrorControl::exitFullScreen, this,
        [this] { trackCastBtnClick(QStringLiteral("退出全屏")); });
    connect(control, &KvoMirrorControl::imageReady, m_playerParent, &CastPlayerArea::onImageReady);
    connect(control, &KvoMirrorControl::sigWindowCanRecvImage, this, [this, control](bool can) {
        // Disconnected in both cases, as a connection was made above already: a second one would
        // deliver each picture twice.
        disconnect(control, &KvoMirrorControl::imageReady, m_playerParent, nullptr);
        if (can)
            connect(control, &KvoMirrorControl::imageReady, m_playerParent, &CastPlayerArea::onImageReady);
    });
    connect(control, &KvoMirrorControl::sendPlayState, this,
        [this](bool playing) { playing ? onStarted() : onStopped(); });
    connect(control, &KvoMirrorControl::setInfos, this, &KvoMirrorWidget::onMirrorInfos);
    connect(control, &KvoMirrorControl::connectionAddedNotify, m_toolBar, &CastSenderBar::add);
    connect(control, &KvoMirrorControl::connectionRemovedNotify, this,
        &KvoMirrorWidget::onConnectionRemovedNotify);
    connect(control, &KvoMirrorControl::recvExtendedCmd, this,
        [this](const QByteArray &command, const QString &uuid) {
            // The command starts with width and height, two bytes each, high byte first: 07 80 04
            // 38 gives 1920 x 1080. The uuid tells to which device that screen belongs.
            const QSize size(qFromBigEndian<quint16>(command.constData()),
                qFromBigEndian<quint16>(command.constData() + 2));
            qInfo() << "recvExtendedCmd" << uuid << size.width() << size.height();
            m_playerParent->setDeviceScreen(uuid, size);
        });
    connect(control, &KvoMirrorControl::findHotDot, this, [this](bool found) {
        // Only switches the hotspot part on; a later false doesn't take it away.
        if (found)
            m_playerParent->guidePage()->setHotspotEnabled(true);
    });
    connect(control, &KvoMirrorControl::sigCloseWindow, this, &KvoMirrorWidget::onCloseTriggered);
    connect(control, &KvoMirrorControl::clear, m_toolBar, &CastSenderBar::clear);
    connect(m_playerParent, &CastPlayerArea::input, control, &KvoMirrorControl::sendRemoteCtrlCmd);

    // Marks that there is something to undo; stopReceiving takes the mark back.
    m_isReceiving = true;
    control->init(Model::getLocalUserId(), true);
    control->setMirrorWindowFlag(true);
}

void KvoMirrorWidget::onMirrorInfos(const QString &qrUrl, const QString &code)
{
    // Kept as well as passed on, because the popup may not exist yet: showMirrorCode fills it from
    // these members. A popup that is there already gets the new code at once.
    m_qrUrl = qrUrl;
    m_mirrorCode = code;
    m_playerParent->guidePage()->setMirrorCode(qrUrl, code);
    if (m_mirrorCodePopup)
        m_mirrorCodePopup->setMirrorCode(qrUrl, code);
}

void KvoMirrorWidget::onConnectionRemovedNotify(const QString &uuid)
{
    // Removed before counting, so that the count is that of the devices still connected. While any
    // is left, the popup and the known picture size stay.
    m_toolBar->remove(uuid);
    if (m_toolBar->count() > 0)
        return;
    if (m_mirrorCodePopup)
        m_mirrorCodePopup->hide();
    // With this window as context, the call is dropped if the window is deleted before the time is
    // up.
    QTimer::singleShot(LastImageMs, this, [this] {
        if (m_toolBar->count() == 0) // else another one has come meanwhile
            m_playerParent->forgetSize();
    });
}

// Once for each window: the next one may receive already when this one is deleted.
void KvoMirrorWidget::stopReceiving()
{
    // Takes the old mark and clears it in one step, so a second call returns here and can't reset
    // the window flag that a newer window has set.
    if (!std::exchange(m_isReceiving, false))
        return;
    // Disconnecting by receiver also drops the lambdas above, whose context is this window. The
    // bar is a receiver of its own and needs its own call.
    KvoMirrorControl::instance()->disconnect(this);
    KvoMirrorControl::instance()->disconnect(m_toolBar);
    KvoMirrorControl::instance()->setMirrorWindowFlag(false);
}

void KvoMirrorWidget::onServerStarted(ushort controlPort, ushort dataPort)
{
    // Builds the address from the ports the server really got; until onMirrorInfos brings another
    // one, the code popup shows this. Nothing plays yet on a fresh server.
    m_qrUrl = CastAddress::url(controlPort, dataPort);
    qInfo() << "devices cast to" << m_qrUrl;
    setPlayState(false);
}

void KvoMirrorWidget::onError(KvoCameraError error)
{
    qWarning() << "KvoCameraError:" << int(error);
    // An error while nothing plays is only logged, as there is no playing state to end.
    if (m_playing)
        onStopped();
}

// The one place where the shown state changes: first the player area, then the bar, which follows
// only in cast mode 0. m_playing must be set before tellPlaying, which reads it.
void KvoMirrorWidget::setPlayState(bool playing)
{
    m_playerParent->setPlaying(playing);
    if (m_castMode == 0)
        m_toolBar->setPlaying(playing);
    m_playing = playing;
    tellPlaying();
}

void KvoMirrorWidget::tellPlaying()
{
    // m_toldPlaying follows m_playing only while this user has the authority; the status is sent
    // either way.
    if (m_widgetMgr->hasAuthority())
        m_toldPlaying = m_playing;
    sendStatus();
}

void KvoMirrorWidget::reportOutputSize()
{
    // width() and height() are in logical pixels, the output is wanted in those of the screen:
    // 1280 x 720 at a ratio of 1.5 becomes 1920 x 1080.
    const double ratio = KvoUtils::screenDeviceRatio(this);
    KvoMirrorControl::instance()->changeOutput(int(width() * ratio), int(height() * ratio));
}

// --- The controls over the picture

void KvoMirrorWidget::initCheckBtns()
{
    // Title bar and top margin take the same height; if they differed, the bar would cover the
    // content or leave a strip free.
    m_titleBarHeight = Model::getInstance()->isTabletClass() ? BarHeightWithTabs : BarHeight;
    m_titleBar->setFixedHeight(m_titleBarHeight);
    setWindowMargin({0, m_titleBarHeight, 0, 0});
    m_titleBar->setStyleSheet(QStringLiteral("background-color:#212121;"));
    m_toolBar = new CastSenderBar(this);
    connect(m_toolBar, &CastSenderBar::used, this, &KvoMirrorWidget::trackCastBtnClick);
    // The device is asked to project and made the current one before the output size is reported.
    // The waiting picture is put off to the next turn of the event loop, after this slot and its
    // caller are done.
    connect(m_toolBar, &CastSenderBar::senderChosen, this, [this](const QString &uuid) {
        KvoMirrorControl::instance()->requestScreenProjection(uuid);
        m_playerParent->setDevice(uuid);
        reportOutputSize();
        QTimer::singleShot(0, m_playerParent, &CastPlayerArea::showWaiting);
    });
    connect(m_toolBar, &CastSenderBar::codeWanted, this, &KvoMirrorWidget::showMirrorCode);
    connect(m_toolBar, &CastSenderBar::settingsWanted, this, &KvoMirrorWidget::showSettings);
    connect(m_toolBar, &CastSenderBar::fullScreenWanted, this, [this] {
        trackCastBtnClick(QStringLiteral("全屏"));
        KvoMirrorControl::instance()->showFullScreen();
        const QSize size = m_playerParent->imageSize();
        KvoMirrorControl::instance()->setImageSize(size.width(), size.height());
    });

    // Made once and kept as a child, unlike the code popup, since its signals carry the sound
    // choices for as long as the window lives.
    m_settingWidget = new KvoMirrorSettingWidget(this);
    connect(
        m_settingWidget, &KvoMirrorSettingWidget::playSoundStateChanged, this, &KvoMirrorWidget::onPlaySound);
    connect(m_settingWidget, &KvoMirrorSettingWidget::shareSoundStateChanged, this,
        &KvoMirrorWidget::onShareSound);
}

// Follows the classroom's width, or the parent's if no classroom is set: 1920 gives 1, 1600 gives
// 0.83, and 1200 would give 0.625 but is held at 0.8. There is no upper limit, so 3840 gives 2.
double KvoMirrorWidget::popupRatio() const
{
    const QWidget *classroom = m_classroom ? m_classroom.data() : parentWidget();
    return qMax(SmallestRatio, classroom->width() / FullClassroom);
}

// Below it; in the electronic classroom, where the buttons are at the bottom, above it.
void KvoMirrorWidget::placeAtButton(QWidget *popup, const QWidget *button) const
{
    const QWidget *classroom = m_classroom ? m_classroom.data() : parentWidget();
    // Everything here is in global coordinates, as the popup is a window of its own. Its size must
    // be final before the call, for both directions are worked out from it.
    const int rightEdge = classroom->mapToGlobal(classroom->rect().topRight()).x();
    const QPoint anchor = button->mapToGlobal(button->rect().center());
    // Centred on the button unless that passes the right edge. With the button at 1850, a popup
    // 365 wide and the edge at 1919, left is 1668 and would end at 2033, so it becomes 1919 - 365
    // - 10 = 1544.
    int left = anchor.x() - popup->width() / 2;
    if (left + popup->width() > rightEdge)
        left = rightEdge - popup->width() - GapAtEdge;
    // Both gaps count from the middle of the button, not from its rim.
    const int top
        = m_widgetMgr->isEClassroomMode() ? anchor.y() - popup->height() - GapAbove : anchor.y() + GapBelow;
    const QRect screen = button->screen()->availableGeometry();
    // bottom() is the last row inside the rectangle, hence the 1: on rows 0 to 1079 a popup 430
    // high starts at 650 at the lowest. The upper limit is applied last, so a popup higher than
    // the screen keeps its top in view.
    popup->move(left, qMax(screen.top(), qMin(top, screen.bottom() - popup->height() + 1)));
}

void KvoMirrorWidget::showMirrorCode()
{
    trackCastBtnClick(QStringLiteral("展示投屏码"));
    // Has no parent; the unique_ptr owns it, and later calls use the same popup again.
    if (!m_mirrorCodePopup)
        m_mirrorCodePopup = std::make_unique<MirrorCodePage>(nullptr, true);
    const double ratio = popupRatio();
    // The size is set anew each time, as the classroom may have been resized since, and before
    // placeAtButton, which reads it.
    m_mirrorCodePopup->setFixedSize(int(PopupSize.width() * ratio), int(PopupSize.height() * ratio));
    m_mirrorCodePopup->setRatio(float(ratio));
    m_mirrorCodePopup->setMirrorCode(m_qrUrl, m_mirrorCode);
    placeAtButton(m_mirrorCodePopup.get(), m_toolBar->codeButton());
    m_mirrorCodePopup->show();
    m_mirrorCodePopup->setRatio(float(ratio));
}

void KvoMirrorWidget::showSettings()
{
    trackCastBtnClick(QStringLiteral("设置"));
    const double ratio = popupRatio();
    // Same order as for the code popup: size first, then the place that depends on it.
    m_settingWidget->setFixedSize(int(PopupSize.width() * ratio), int(PopupSize.height() * ratio));
    m_settingWidget->setRatio(float(ratio));
    placeAtButton(m_settingWidget, m_toolBar->settingButton());
    m_settingWidget->show();
    m_settingWidget->setRatio(float(ratio));
}

// Only tells the running casting; the settings widget has stored the choice before it emits.
void KvoMirrorWidget::onShareSound(bool state)
{
    trackCastBtnClick(state ? QStringLiteral("开启共享声音") : QStringLiteral("关闭共享声音"));
    KvoMirrorControl::instance()->setShareAudio(state);
}

void KvoMirrorWidget::onPlaySound(bool state)
{
    trackCastBtnClick(state ? QStringLiteral("开启本地播放声音") : QStringLiteral("关闭本地播放声音"));
    KvoMirrorControl::instance()->setPlayAudio(state);
}

void KvoMirrorWidget::trackCastBtnClick(const QString &text) const
{
    // The text serves as both name and operation type, so each button needs a wording of its own.
    // The bar supplies the number of senders and must exist before the first call.
    trackInClass(QStringLiteral("ScreenCastBtnClick"),
        {{QStringLiteral("name"), text}, {QStringLiteral("operation_type"), text},
            {QStringLiteral("send_number"), m_toolBar->count()}});
}
