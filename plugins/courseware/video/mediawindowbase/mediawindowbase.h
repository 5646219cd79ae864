#pragma once

#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr/player.h"

#include <KvoCamera/kvoavplayer.h>

#include <QUrl>

#include <optional>

class MediaControls;
class QLabel;

// Sound or video that the class plays together. The first member with authority tells the others what the
// player there really does: at every change, and every five seconds while it plays. Another member who acts
// tells it once, and where it has stopped after a pause. The volume is everybody's own.
class MediaWindowBase
    : public SharingWidget
    , public Player
{
    Q_OBJECT

public:
    bool playOrPause(bool play) override;
    int volume() const;
    void setVolume(int volume);

    QString contentAddress() const override { return m_mediaPath; }
    void setAuthority(bool authority) override;
    QMap<QString, QVariant> trackInfo() override;

public slots:
    void setUsePcmPlayer(bool use) { m_player->setUsePcmPlayer(use); } // for the client
    void onTogglePlay();
    void onBasicBreakDown() override;
    void onBackInClass() override;

protected:
    // The fields with which both kinds begin their part of a status.
    struct PlayerStatus
    {
        explicit PlayerStatus(StatusReader &status);
        bool isPlausible() const;

        int state;
        qint64 position; // ms, as the duration
        QString mediaPath;
        qint64 duration;
    };

    MediaWindowBase(WidgetType type, const FileKey &key, QWidget *parent, bool compactDragBar);

    void preparePlay(); // loads what getPlayUrl() says
    virtual QUrl getPlayUrl();

    void writePlayer(StatusWriter &status);
    // The window stands already. isOther: it plays something else from now on.
    void follow(const PlayerStatus &status, bool isOther, qint64 age); // ms since it was sent
    void followRepeat(int count, bool isFirst);
    bool readsTailOfMoves() const override { return false; }

    void onStartSeek(qint64 pos, bool manual); // manual: the others do the same
    void onRepeatChanged(bool on);
    int repeat() const { return m_repeat; }

    virtual double speed() const { return 1; }
    virtual bool mayOperate() const = 0;
    bool hasLoaded() const { return m_hasLoaded; } // once: what broke off since can be played again
    void updateRepeatButtonShow();
    bool isRepeatOffered() const { return m_isRepeatOffered; }
    // Shows what is wanted of the controls and has room. Call it when the bar's size has changed.
    virtual void fitControls() { }
    virtual void showState(emPlayState) { }
    virtual void showError(const KVOAVPlayerError &) { }
    virtual void updateControls();
    // For the electronic classroom.
    static QLabel *createDividerLabel(QWidget *bar);
    void takeControlsIntoFrame(QWidget *bar);
    QDebug log() const; // the record begins with kind and file name
    void trackOperation(const QString &operation);

    void closeEvent(QCloseEvent *event) override;

    KvoAVPlayer *m_player;
    MediaControls *m_controls;
    QString m_mediaPath; // on the web server
    emPlayState m_playState = PlayStopped; // of the player, or of the class while it loads

private:
    void initBroadcast();
    void initControls();
    void initGestures();

    qint64 position() const;
    std::optional<qint64> positionAfter(qint64 time, qint64 position, qint64 duration) const;
    static qint64 now(); // ms
    void catchUp();
    bool isPlayingNear(qint64 position) const;

    bool isBroadcaster() const;
    void updateBroadcast();
    void sendStatusTimerCB();

    void onLoaded();
    void onStateChanged(emPlayState state);
    void onPositionChanged(qint64 position);
    void onSliderReleased(int position);
    void onVolumeChanged(int volume);
    void onError(const KVOAVPlayerError &error);

    bool m_hasLoaded = false;
    QTimer *m_statusTimer;
    bool m_isRepeatOffered = false;
    int m_repeat = 0; // as the class has it; -1: without end
    bool m_isRepeatIgnored = false; // the last status says otherwise
    // What a status says instead of the player, which has yet to follow.
    std::optional<emPlayState> m_manualStatus;
    std::optional<qint64> m_pendingSeekPos;
    qint64 m_toldPosition = 0; // in the last status
    // Paused from here, and nobody has gone elsewhere since. Only then its place is news: others may have
    // gone on before they hear what a player has done that follows them.
    bool m_isSettling = false;
    qint64 m_heardPosition = 0; // of the class
    qint64 m_heardAt = 0; // when it was there; 0: never
    qint64 m_lastTick = 0;
};
