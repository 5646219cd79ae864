#pragma once

#include "kvoairplayersenderconnectioninfo.h"

#include <QObject>
#include <QPointer>
#include <QTimer>

#include <functional>
#include <memory>

enum class KvoCameraError;
class CastFullScreen;
class CastingDevice;
class CastPublisher;
class CastReceiver;
class QImage;

// Receives the screens that devices cast to this computer, while a casting window is open: one of them is
// shown there and to the class.
//
// What it obeys of the settings: permission(), "MirroPlaySound" and "MirroShareSound".
class KvoMirrorControl final : public QObject
{
    Q_OBJECT

public:
    static KvoMirrorControl *instance();

    // Who may cast is each user's own setting, though several may use this computer. AnyTime: devices may
    // open the casting window themselves, once they know the code. AskUser: for each device.
    enum Permission { AnyTime = 0, WithWindow = 1, AskUser = 2 };
    static Permission permission();
    static void setPermission(int permission);

    ~KvoMirrorControl() override;

    void init(quint64 uid, bool); // of each new casting window
    // Without a window the devices wait for a moment: after a lost connection to the class it is made anew.
    void setMirrorWindowFlag(bool isOpen);
    void dismissDevices(); // the user has closed the window

    void requestScreenProjection(const QString &uuid); // shows that device from now on
    KvoAirPlayerSenderConnectionInfo getSenderInfo(const QString &uuid) const; // for the client
    void sendRemoteCtrlCmd(const QByteArray &command); // to the device that is shown
    void changeOutput(int, int) { } // devices send their own size: others may see more of it than this window

    // A view of its own, over the whole screen. The window gets no pictures meanwhile.
    void showFullScreen();
    void setImageSize(int width, int height);
    bool isShowFullScreen() const;

    void setShareAudio(bool share);
    void setPlayAudio(bool play);

signals:
    void serverStarted(ushort controlPort, ushort dataPort);
    void error(KvoCameraError error); // no device can cast: there is no code either
    void setInfos(const QString &qrUrl, const QString &mirrorCode);

    void connectionAddedNotify(const KvoAirPlayerSenderConnectionInfo &info);
    void connectionRemovedNotify(const QString &uuid);
    void clear(); // all are gone
    void recvExtendedCmd(const QByteArray &command, const QString &uuid); // begins with the screen's size
    void findHotDot(bool found);

    void sendPlayState(bool isPlaying);
    void imageReady(const QImage &image);
    void sigWindowCanRecvImage(bool can);
    void exitFullScreen();
    void sigCloseWindow();

private:
    KvoMirrorControl();

    void add(CastingDevice *device);
    void openWindowFor(const QPointer<CastingDevice> &device);
    void remove(CastingDevice *device);
    void show(const QImage &picture);
    void hideFromClass(); // what was shown last
    void setPlaying(bool playing);
    void askUser(const QString &name, QObject *guest, std::function<void(bool)> answer);
    void leaveFullScreen();
    void showAgain();

    const std::unique_ptr<CastReceiver> m_receiver;
    std::unique_ptr<CastPublisher> m_publisher; // since a screen has been shown in this window
    QList<CastingDevice *> m_devices;
    CastingDevice *m_shown = nullptr;
    QPointer<CastFullScreen> m_fullScreen;
    QTimer m_patience; // without a window
    QTimer m_silence; // of the device that is shown
    bool m_hasWindow = false;
    bool m_isPlaying = false;
    bool m_sharesSound = true;
    bool m_playsSound = true;
};
