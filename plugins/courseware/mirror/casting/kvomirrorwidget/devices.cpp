// What devices do that cast to the member who has opened the window.

#include "kvomirrorwidget.h"

#include "common/textid.h"
#include "mirror/casting/castplayerarea.h"
#include "mirror/casting/castsenderbar.h"
#include "mirror/guides/mirrorcodepage.h"
#include "mirror/guides/pcmirrorsubpage.h"

#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/castaddress.h>
#include <KvoWidgets/kvomirrorcontrol.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QtEndian>
#include <QVBoxLayout>

namespace {

constexpr int LastImageMs = 100; // the last picture stays that long after its device has left

} // namespace

// The order counts: connectMirrorControl connects signals to the bar and to the player area, so
// both have to exist by then.
void KvoMirrorWidget::initAirPlayer()
{
    initCheckBtns();
    m_playerParent = new CastPlayerArea(this);
    m_containerLayout->addWidget(m_playerParent);
    connectMirrorControl();
    initVoiceControl();
}

void KvoMirrorWidget::connectMirrorControl()
{
    // A shared instance that other windows use as well, which is why stopReceiving has to cut the
    // connections instead of leaving them to its end.
    KvoMirrorControl *control = KvoMirrorControl::instance();
    connect(control, &KvoMirrorControl::serverStarted, this, &KvoMirrorWidget::onServerStarted);
    connect(control, &KvoMirrorControl::error, this, &KvoMirrorWidget::onError);
    connect(control, &KvoMirrorControl::exitFullScreen, this,
        [this] { trackCastBtnClick(QStringLiteral("退出全屏")); });
    connect(control, &KvoMirrorControl::imageReady, m_playerParent, &CastPlayerArea::onImageReady);
    connect(control, &KvoMirrorControl::sigWindowCanRecvImage, this, [this, control](bool can) {
        // Cut in either case before connecting again. Two signals with true in a row would
        // otherwise connect the area twice, and it would handle each picture twice.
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
            const QSize size(qFromBigEndian<quint16>(command.constData()),
                qFromBigEndian<quint16>(command.constData() + 2));
            qInfo() << "recvExtendedCmd" << uuid << size.width() << size.height();
            m_playerParent->setDeviceScreen(uuid, size);
        });
    // Only a found hotspot is passed on; a later false does not take the setting back.
    connect(control, &KvoMirrorControl::findHotDot, this, [this](bool found) {
        if (found)
            m_playerParent->guidePage()->setHotspotEnabled(true);
    });
    connect(control, &KvoMirrorControl::sigCloseWindow, this, [this] { closeForClass(Decided); });
    connect(control, &KvoMirrorControl::clear, m_toolBar, &CastSenderBar::clear);
    connect(m_playerParent, &CastPlayerArea::input, control, &KvoMirrorControl::sendRemoteCtrlCmd);
    connect(m_playerParent, &CastPlayerArea::writingRefused, this,
        [this] { showTip(trId("ID_Mirror_NoWriting")); });

    // The service is started after the connections are made, so that signals sent during init are
    // not lost. The flag is set before, as stopReceiving does nothing without it.
    m_isReceiving = true;
    control->init(Model::getLocalUserId(), true);
    control->setMirrorWindowFlag(true);
}

// The code is kept in the members too, since the popup may not exist yet and showMirrorCode fills
// it from them.
void KvoMirrorWidget::onMirrorInfos(const QString &qrUrl, const QString &code)
{
    m_qrUrl = qrUrl;
    m_mirrorCode = code;
    m_playerParent->guidePage()->setMirrorCode(qrUrl, code);
    if (m_mirrorCodePopup)
        m_mirrorCodePopup->setMirrorCode(qrUrl, code);
}

void KvoMirrorWidget::onConnectionRemovedNotify(const QString &uuid)
{
    // Removed first, so that the count below is of those that remain.
    m_toolBar->remove(uuid);
    if (m_toolBar->count() > 0)
        return;
    // With the last device gone the guide page shows the code again, and the popup is not needed.
    if (m_mirrorCodePopup)
        m_mirrorCodePopup->hide();
    // If a device joins within these 100 ms, the count is no longer 0 and its size is kept. The
    // timer is bound to the window and does nothing once that is deleted.
    QTimer::singleShot(LastImageMs, this, [this] {
        if (m_toolBar->count() == 0) // else another one has come meanwhile
            m_playerParent->forgetSize();
    });
}

// Once for each window: the next one may receive already when this one is deleted.
void KvoMirrorWidget::stopReceiving()
{
    // exchange returns the old value, so only the first call gets past this. After a close the
    // destructor calls again, and would otherwise clear the flag that a newer window has set.
    if (!std::exchange(m_isReceiving, false))
        return;
    KvoMirrorControl::instance()->disconnect(this);
    // The bar is connected to the control as a receiver of its own, so disconnecting the window
    // does not cover it.
    KvoMirrorControl::instance()->disconnect(m_toolBar);
    KvoMirrorControl::instance()->setMirrorWindowFlag(false);
}

// Also brings the window into its idle state: setPlayState(false) reaches the area and the bar,
// and sends a status.
void KvoMirrorWidget::onServerStarted(ushort controlPort, ushort dataPort)
{
    m_qrUrl = CastAddress::url(controlPort, dataPort);
    qInfo() << "devices cast to" << m_qrUrl;
    setPlayState(false);
}

void KvoMirrorWidget::onError(KvoCameraError error)
{
    qWarning() << "KvoCameraError:" << int(error);
    // An error while nothing is cast is only logged and sends no status.
    if (m_playing)
        onStopped();
}

// m_playing must be set before tellPlaying, which compares it with what the class knows and sends
// the status. The bar follows the state only in the ordinary mode, 0.
void KvoMirrorWidget::setPlayState(bool playing)
{
    m_playerParent->setPlaying(playing);
    if (m_castMode == 0)
        m_toolBar->setPlaying(playing);
    m_playing = playing;
    tellPlaying();
}

// m_toldPlaying changes only when the class can hear this window. If a cast starts without
// authority, m_playing is true and m_toldPlaying stays false, and the member gets a tip. That
// difference makes setAuthority call this again later, and then the two become equal.
void KvoMirrorWidget::tellPlaying()
{
    if (isHeard())
        m_toldPlaying = m_playing;
    else if (m_playing && !m_toldPlaying && lacksAuthority())
        showTip(trId("ID_Mirror_NotSeenYet"));
    sendStatus();
}

// Gives the size of the whole window, bar included, multiplied by the ratio of the screen: 900 by
// 530 at 1.5 is reported as 1350 by 795.
void KvoMirrorWidget::reportOutputSize()
{
    const double ratio = KvoUtils::screenDeviceRatio(this);
    KvoMirrorControl::instance()->changeOutput(int(width() * ratio), int(height() * ratio));
}
