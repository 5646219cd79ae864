/*
 * Links the receiver of cast screens with the casting window, the class and an optional
 * full-screen view. The receiver hands devices to add(), whose connections lead pictures to show()
 * and sound to the publisher, but just for the device in m_shown. init() begins a window's session
 * and setMirrorWindowFlag(false) ends it; m_patience then leaves the devices 30 seconds until
 * dismissDevices() drops them. The first picture of a session sets m_publisher and m_isPlaying,
 * and its end clears both.
 */
#include "kvomirrorcontrol.h"

#include "castaddress.h"
#include "castfullscreen.h"
#include "castingdevice.h"
#include "castpublisher.h"
#include "castreceiver.h"
#include "hotspot.h"

#include <ExtensionHost/extension.h>
#include <KvoBase/aisignals.h>
#include <KvoBase/kvosettings.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoCamera/kvocameraerror.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/ipptmgr.h>
#include <LinkEngine/shareaudioinfo.h>

#include <QDebug>

namespace {

constexpr int PatienceMs = 30000;
constexpr int SilenceMs = 1000; // in which a device that is shown sends its first picture
constexpr QSize IdleSize(1280, 720);

const QString PermissionKey = QStringLiteral("AllowMirrorSetting"); // for users who haven't chosen yet

// For user 42 this is "AllowMirrorSetting/42", so users of one computer don't overwrite each
// other's choice.
QString ownPermissionKey()
{
    return PermissionKey + QLatin1Char('/') + QString::number(KvoEngine::CoreEngine::instance()->userId());
}

bool isOn(const char *key)
{
    return KvoSettings::instance()->getSetting(QLatin1String(key), true).toBool();
}

} // namespace

KvoMirrorControl *KvoMirrorControl::instance()
{
    static auto *control = new KvoMirrorControl; // beyond the application object
    return control;
}

KvoMirrorControl::Permission KvoMirrorControl::permission()
{
    const KvoSettings *settings = KvoSettings::instance();
    const QVariant ofAll = settings->getSetting(PermissionKey, int(WithWindow));
    return Permission(settings->getSetting(ownPermissionKey(), ofAll).toInt());
}

void KvoMirrorControl::setPermission(int permission)
{
    KvoSettings::instance()->setSetting(ownPermissionKey(), permission, true);
}

KvoMirrorControl::KvoMirrorControl()
    : m_receiver(std::make_unique<CastReceiver>())
{
    qRegisterMetaType<KvoAirPlayerSenderConnectionInfo>("KvoAirPlayerSenderConnectionInfo");
    m_patience.setSingleShot(true);
    m_patience.setInterval(PatienceMs);
    connect(&m_patience, &QTimer::timeout, this, &KvoMirrorControl::dismissDevices);
    m_silence.setSingleShot(true);
    m_silence.setInterval(SilenceMs);
    connect(&m_silence, &QTimer::timeout, this, &KvoMirrorControl::hideFromClass);
    connect(m_receiver.get(), &CastReceiver::deviceCame, this, &KvoMirrorControl::add);
    // AnyTime and WithWindow both admit the device here and differ later, in openWindowFor(). With
    // AskUser the answer comes when the box is closed, after this function has returned.
    m_receiver->setPermission(
        [this](const QString &name, QObject *guest, const CastReceiver::Answer &answer) {
            if (permission() == AskUser)
                askUser(name, guest, answer);
            else
                answer(true);
        });
    connect(&AISignals::instance(), &AISignals::controlMirrorFullScreen, this, [this](bool on) {
        if (!on)
            leaveFullScreen();
    });
}

KvoMirrorControl::~KvoMirrorControl() = default;

// --- Reception

void KvoMirrorControl::init(quint64, bool)
{
    // The new window takes over the waiting devices, so the timer must not drop them any more.
    m_patience.stop();
    m_hasWindow = true;
    m_playsSound = isOn("MirroPlaySound");
    setShareAudio(isOn("MirroShareSound"));
    if (!m_receiver->isRunning() && !m_receiver->start()) {
        emit error(KvoCameraError::NoPort);
        return;
    }
    emit serverStarted(m_receiver->port(), m_receiver->port());
    emit setInfos(CastAddress::url(m_receiver->port(), m_receiver->port()), m_receiver->code());
    for (const CastingDevice *device : qAsConst(m_devices))
        emit connectionAddedNotify(device->info());
    emit findHotDot(hasOwnHotspot());
}

void KvoMirrorControl::setMirrorWindowFlag(bool isOpen)
{
    m_hasWindow = isOpen;
    if (isOpen)
        return;
    // Comes first, while m_shown is still set: leaving the full screen calls setShown(true) on the
    // device, which the setShown(false) below has to undo.
    leaveFullScreen();
    if (m_shown) {
        m_shown->setShown(false);
        // With A, B and C listed and C shown, the order becomes C, A, B, and init() announces C
        // first.
        m_devices.move(m_devices.indexOf(m_shown), 0); // the next window shows the first one
        m_shown = nullptr;
    }
    // Set directly, not through setPlaying(): the closing window gets no sendPlayState, and the
    // publisher is dropped without a black picture.
    m_isPlaying = false;
    m_publisher.reset();
    ShareAudioInfo(QStringLiteral("KvoScreenMirror")).stopShareAudio();
    m_patience.start();
}

void KvoMirrorControl::dismissDevices()
{
    m_patience.stop();
    // Done before the receiver drops them, so that no left signal reaches remove() meanwhile.
    for (CastingDevice *device : qAsConst(m_devices))
        device->disconnect(this);
    m_devices.clear();
    m_receiver->dismissDevices();
    // With AnyTime the receiver goes on listening, since a device may then open the window by
    // itself.
    if (permission() != AnyTime)
        m_receiver->stop();
}

// Returns at once; the answer follows when the box closes, and just Yes admits the device. If the
// guest vanishes first, reject() closes the box and the answer is no.
void KvoMirrorControl::askUser(const QString &name, QObject *guest, std::function<void(bool)> answer)
{
    const auto *windows = Extension::instance()->getObject<IPptMgr>();
    auto *box = new KvoMessageBox(windows ? windows->window() : nullptr, KvoMessageBox::Classroom,
        qtTrId("ID_ButtonMirror_MirrorTool"), qtTrId("ID_Mirror_AskToAllow").arg(name),
        QMessageBox::Yes | QMessageBox::No, QMessageBox::Yes);
    box->setAttribute(Qt::WA_DeleteOnClose);
    connect(box, &QDialog::finished, this,
        [answer = std::move(answer)](int button) { answer(button == QMessageBox::Yes); });
    connect(guest, &QObject::destroyed, box, &QDialog::reject);
    box->open();
}

// --- Devices

void KvoMirrorControl::add(CastingDevice *device)
{
    m_devices.append(device);
    connect(device, &CastingDevice::left, this, [this, device] { remove(device); });
    // Both byte pairs must be non-zero: 07 80 04 38 passes, while 07 80 00 00 is dropped, as is
    // anything shorter than four bytes.
    connect(device, &CastingDevice::screenSize, this, [this, device](const QByteArray &size) {
        if (size.size() >= 4 && size.left(2) != QByteArray(2, '\0') && size.mid(2, 2) != QByteArray(2, '\0'))
            emit recvExtendedCmd(size, device->info().uuid);
    });
    connect(device, &CastingDevice::picture, this, [this, device](const QImage &picture) {
        if (device == m_shown)
            show(picture);
    });
    // Sound is dropped until the first picture in this window has created the publisher.
    connect(device, &CastingDevice::sound, this, [this, device](const QByteArray &pcm) {
        if (device == m_shown && m_publisher)
            m_publisher->play(pcm, m_playsSound, m_sharesSound);
    });
    if (m_hasWindow)
        emit connectionAddedNotify(device->info());
    else
        QTimer::singleShot(
            0, this, [this, guard = QPointer<CastingDevice>(device)] { openWindowFor(guard); });
}

// The user may be shown a box meanwhile, and the device give up.
void KvoMirrorControl::openWindowFor(const QPointer<CastingDevice> &device)
{
    auto *windows = Extension::instance()->getObject<IPptMgr>();
    if (!m_hasWindow && device && windows && permission() == AnyTime)
        windows->openKvoMirrorWidget(0); // it is told of the device
    // Checked anew, because opening the window may have run init(), which sets m_hasWindow, and
    // the device may be gone. removeOne() fails if the device was taken off the list meanwhile,
    // and then it isn't deleted here.
    if (!m_hasWindow && device && m_devices.removeOne(device))
        device->deleteLater(); // not allowed, outside a class, or without the authority
}

void KvoMirrorControl::remove(CastingDevice *device)
{
    m_devices.removeOne(device);
    // m_shown is cleared before the signal, as a handler may call requestScreenProjection() at
    // once. If that picks another device, playing goes on without a break; otherwise
    // setPlaying(false) ends it.
    const bool wasShown = device == m_shown;
    if (wasShown)
        m_shown = nullptr;
    emit connectionRemovedNotify(device->info().uuid); // the window may ask for another one
    if (wasShown && !m_shown)
        setPlaying(false);
}

KvoAirPlayerSenderConnectionInfo KvoMirrorControl::getSenderInfo(const QString &uuid) const
{
    for (const CastingDevice *device : m_devices) {
        if (device->info().uuid == uuid)
            return device->info();
    }
    return {};
}

void KvoMirrorControl::requestScreenProjection(const QString &uuid)
{
    for (CastingDevice *device : qAsConst(m_devices)) {
        if (device->info().uuid != uuid)
            continue;
        if (m_shown && m_shown != device)
            m_shown->setShown(false);
        // When B follows A, the class keeps A's last picture until B's first one arrives or, after
        // 1000 ms without any, hideFromClass() turns it black. Asking for A again starts no timer.
        if (m_shown != device)
            m_silence.start();
        m_shown = device;
        device->setShown(true);
        return;
    }
}

void KvoMirrorControl::sendRemoteCtrlCmd(const QByteArray &command)
{
    if (m_shown)
        m_shown->sendInput(command);
}

// --- Pictures and sound

void KvoMirrorControl::show(const QImage &picture)
{
    m_silence.stop();
    // Must precede the use of the publisher, which is made in there for the first picture. While
    // m_isPlaying is true, a publisher exists.
    setPlaying(true);
    m_publisher->show(picture);
    if (m_fullScreen)
        m_fullScreen->drawImage(picture);
    emit imageReady(picture);
}

// Blackens the picture for the class alone, as no imageReady is emitted. m_silence may still run
// out after the window has closed, when there is no publisher left.
void KvoMirrorControl::hideFromClass()
{
    if (!m_publisher)
        return;
    QImage nothing(IdleSize, QImage::Format_RGB32);
    nothing.fill(Qt::black);
    m_publisher->show(nothing);
}

void KvoMirrorControl::setPlaying(bool playing)
{
    if (playing == m_isPlaying)
        return;
    m_isPlaying = playing;
    if (!m_publisher)
        m_publisher = std::make_unique<CastPublisher>();
    if (!playing) {
        // A member who has lost the authority meanwhile can't tell the class that it is over.
        hideFromClass();
        leaveFullScreen();
    }
    emit sendPlayState(playing);
}

void KvoMirrorControl::setShareAudio(bool share)
{
    m_sharesSound = share;
    ShareAudioInfo info(QStringLiteral("KvoScreenMirror"));
    if (share)
        info.startShareAudio();
    else
        info.stopShareAudio();
}

void KvoMirrorControl::setPlayAudio(bool play)
{
    m_playsSound = play;
}

// --- Full screen

void KvoMirrorControl::showFullScreen()
{
    if (m_fullScreen)
        return;
    m_fullScreen = new CastFullScreen;
    connect(m_fullScreen, &CastFullScreen::left, this, &KvoMirrorControl::leaveFullScreen);
    connect(m_fullScreen, &CastFullScreen::input, this, &KvoMirrorControl::sendRemoteCtrlCmd);
    m_fullScreen->showFullScreen();
    emit sigWindowCanRecvImage(false);
    showAgain();
}

void KvoMirrorControl::setImageSize(int width, int height)
{
    if (m_fullScreen)
        m_fullScreen->setImageSize({width, height});
}

bool KvoMirrorControl::isShowFullScreen() const
{
    return m_fullScreen;
}

void KvoMirrorControl::leaveFullScreen()
{
    if (!m_fullScreen)
        return;
    // close() may emit left, which would lead back in here. The pointer is cleared before the
    // signals, so that isShowFullScreen() is already false for their handlers.
    m_fullScreen->disconnect(this);
    m_fullScreen->close();
    m_fullScreen.clear();
    emit sigWindowCanRecvImage(true);
    showAgain();
    emit exitFullScreen();
}

// A still screen makes no new picture by itself.
void KvoMirrorControl::showAgain()
{
    if (m_shown)
        m_shown->setShown(true);
}
