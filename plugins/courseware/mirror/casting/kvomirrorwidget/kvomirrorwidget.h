#pragma once

#include "mirror/casting/castrole.h"
#include "sharingwidget/sharingwidget.h"

#include <KvoUtils/classroominterface.h>

class CastPlayerArea;
class CastSenderBar;
class DesktopSharePlayer;
class KvoMirrorSettingWidget;
class MirrorCodePage;
enum class KvoCameraError;
enum class MirrorOP;

// Screens of phones and computers, cast into the class. A class has one such window. At the member
// who has opened it, it receives the devices that cast; the others see a live picture of that.
class KvoMirrorWidget final : public SharingWidget
{
    Q_OBJECT

public:
    static const QString FileId;

    // status: with which another member's window came, or the own one came back. Empty: opened here.
    KvoMirrorWidget(int castMode, bool openedHere, QWidget *parent, ClassroomInterface *classroom,
        const QByteArray &status, quint64 sourceUid, MOLE::MoleType moleType, uchar createClientId);
    ~KvoMirrorWidget() override;

    bool livesAtOpener() const override { return true; }
    bool showsDevice() const override { return m_playing; }
    void setFilename(QString name) override;
    void setThumbnail(const QPixmap &thumbnail) override;
    void setAuthority(bool authority) override;

public slots:
    void onClosedBy(quint64 uid) override;

protected:
    QString lossOfOthers() const override;
    void endContent() override;
    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
    bool readsTailOfMoves() const override { return true; }
    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;

private slots:
    // Of the service that devices cast to.
    void onError(KvoCameraError error);
    void onServerStarted(ushort controlPort, ushort dataPort);
    void onStarted() { setPlayState(true); }
    void onStopped() { setPlayState(false); }

    void onShareSound(bool state);
    void onPlaySound(bool state);
    void onPersonOnlineStateChanged(qulonglong uid);
    void onQuitClassroomForSalve(qulonglong uid, uchar clientId);

private:
    void updateTitle();
    void initTitleRow();
    void onResizeSettled();

    // For who watches.
    void createDesktopPlayer();
    void follow(); // what the last status said

    // For who casts.
    void restoreRole(const QByteArray &status, quint64 sourceUid, MOLE::MoleType moleType);
    void adoptWindow(); // its opener's client is gone
    void initAirPlayer();
    void connectMirrorControl();
    void onMirrorInfos(const QString &qrUrl, const QString &code);
    void onConnectionRemovedNotify(const QString &uuid);
    void setPlayState(bool playing);
    void tellPlaying();
    void reportOutputSize();
    void stopReceiving();
    void dismissDevices();

    // Controls of the member who casts.
    void initCheckBtns();
    void showMirrorCode();
    void showSettings();
    double popupRatio() const;
    void placeAtButton(QWidget *popup, const QWidget *button) const;
    void trackCastBtnClick(const QString &text) const;

    // The voice assistant.
    void initVoiceControl();
    void onControlMirror(MirrorOP op);
    void onTurnTo(MirrorOP op, bool &handled, QString &reply);
    void restoreByVoice(bool &handled, QString &reply);

    const QPointer<ClassroomInterface> m_classroom;
    uchar m_castMode; // 0: the ordinary one
    bool m_playing = false; // a screen is cast
    bool m_toldPlaying = false; // as the class has heard it from here
    QTimer m_resizeTimer;

    DesktopSharePlayer *m_desktopPlayer = nullptr; // at members who watch

    // At the member who casts.
    CastPlayerArea *m_playerParent = nullptr;
    CastSenderBar *m_toolBar = nullptr;
    KvoMirrorSettingWidget *m_settingWidget = nullptr;
    std::unique_ptr<MirrorCodePage> m_mirrorCodePopup;
    QString m_qrUrl;
    QString m_mirrorCode;
    bool m_isReceiving = false;
};
