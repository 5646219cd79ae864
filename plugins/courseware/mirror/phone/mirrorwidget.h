#pragma once

#include "sharingwidget/sharingwidget.h"

#include <memory>

class PhoneSound;
class QCheckBox;
class ScreenMirrorRecWidget;
class ScreenMirrorSendWidget;

// The screen of a phone, mirrored into the class. A class has one such window. At the member who has opened
// it, it receives the phone; the others see a live picture of that.
class MirrorWidget final : public SharingWidget
{
    Q_OBJECT

public:
    static const QString FileId;

    // status: with which another member's window came, or the own one came back. Empty: opened here.
    MirrorWidget(bool createdLocally, QWidget *parent, const QByteArray &status, quint64 sourceUid,
        MOLE::MoleType moleType, uchar clientId);
    ~MirrorWidget() override;

    void sendMirrorStatus(bool started);
    void onAudioData(const QByteArray &pcm, int frames);

    bool livesAtOpener() const override { return true; }
    bool showsDevice() const override { return m_started; }
    void setFilename(QString name) override;
    void setAuthority(bool authority) override;

public slots:
    void onPlaySound(bool on);
    void onShareSound(bool on);
    void onClosedBy(quint64 uid) override;

protected:
    QString lossOfOthers() const override;
    void endContent() override;
    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private slots:
    void onMicDeviceClientChange(qulonglong userId, uchar clientID);

private:
    void createSender();
    void createReceiver();
    void updateReceiving();
    void initSound();
    void initTitleRow();
    void fitSoundBoxes();

    bool m_started = false;
    bool m_toldStarted = false; // as the class has heard it from here
    ScreenMirrorRecWidget *m_recWidget = nullptr; // at members who watch

    // At the member with the phone.
    ScreenMirrorSendWidget *m_sendWidget = nullptr;
    std::unique_ptr<PhoneSound> m_sound;
    QWidget *m_soundBar = nullptr;
    QCheckBox *m_playSoundBox = nullptr;
    QCheckBox *m_shareSoundBox = nullptr;
};
