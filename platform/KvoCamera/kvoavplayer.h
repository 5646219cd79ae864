#pragma once

#include "kvoavplayererror.h"

#include <QHash>
#include <QObject>
#include <QPointer>
#include <QVariant>

#include <limits>
#include <memory>

class EncryptedPlaylist;
class MediaEngine;
class VideoSurface;

// Members send it to each other as a number.
enum emPlayState {
    PlayStopped = 0, // at its start, or not loaded
    PlayPlaying = 1,
    PlayPaused = 2,
};

enum emPlayMediaStatus {
    MediaReady = 3, // the first picture is there
};

Q_DECLARE_METATYPE(emPlayState)
Q_DECLARE_METATYPE(emPlayMediaStatus)

// Plays one sound or video file, from a path or an address, encrypted streams too. It never blocks: calls
// take effect soon, and what is asked for before the file is loaded happens then. Times are in ms.
//
// Every signal comes once, and only for a real change: loading or stopping a player that does nothing is
// silent. error() comes after all that it causes.
class KvoAVPlayer final : public QObject
{
    Q_OBJECT

public:
    explicit KvoAVPlayer(QObject *parent, const QHash<QString, QVariant> & = {});
    ~KvoAVPlayer() override;

    // The picture: opaque, black until there is one. Owned by its parent widget, or by the player while it
    // has none. Ask for it before load(): without it no pictures are decoded.
    QWidget *widget();

    // --- What to play

    void setFile(const QString &file); // another one has to be loaded anew
    QString file() const { return m_file; }
    // Before load(). The token holds the key of the stream, encrypted for the private key.
    void setCryptoMode(bool on) { m_isEncrypted = on; }
    void setCryptoHlsParam(const QByteArray &privateKey, const QByteArray &token, const QByteArray &);

    // Ends in loaded() or error(), never inside the call. Nothing happens while the file is loading or
    // loaded; after an error it is tried again.
    void load();
    bool isLoaded() const { return m_isLoaded; }

    // --- Playing

    void play(); // loads the file if need be; at the end it starts over
    void pause(bool paused);
    void stop(); // and back to the start
    void setState(emPlayState state);

    emPlayState state() const { return m_state; }
    bool isPlaying() const { return m_state != PlayStopped; } // also while paused
    bool isPaused() const { return m_state == PlayPaused; }

    void seek(qint64 position); // shows the picture there, also while nothing plays
    qint64 position() const { return m_position; } // where it was last sent, until it is there
    qint64 duration() const { return m_duration; } // 0: unknown

    void setVolume(int volume); // 0 to 100
    void setUsePcmPlayer(bool) { } // the client's own way to play sound: here there is one
    void setAudioPlaySpeed(float speed); // without changing the pitch
    // Any but 0: at its end it starts over, as a whole and without end.
    void setRepeat(int count, qint64 from = 0, qint64 to = std::numeric_limits<qint64>::max());
    int repeat() const { return m_repeat; }

    static QString formatTime(qint64 time, bool withHours);

signals:
    void loaded(); // with its duration
    void mediaStatusChanged(emPlayMediaStatus status);
    void durationChanged(qint64 duration);
    void stateChanged(emPlayState state);
    void started(); // it moves, since it was last stopped
    void paused(bool paused);
    void stopped(); // by its end or by stop()
    void positionChanged(qint64 position);
    void seekFinished(qint64 position);
    void waiting(bool isWaiting); // for the bytes of what it is to show next
    void error(KVOAVPlayerError error);

private:
    void open(const QString &source);
    void close();
    void fail(const KVOAVPlayerError &error);
    void changeState(emPlayState state);
    void end();

    void setWaiting(bool waiting);
    void onReady();
    void onMoved(qint64 position);
    void onDurationChanged(qint64 duration);

    QString m_file;
    bool m_isEncrypted = false;
    QByteArray m_privateKey;
    QByteArray m_token;

    QPointer<VideoSurface> m_surface;
    std::unique_ptr<EncryptedPlaylist> m_playlist; // while the key is put into it
    std::unique_ptr<MediaEngine> m_engine; // null: nothing was loaded, or it failed
    bool m_isLoaded = false;
    bool m_isWaiting = false;

    emPlayState m_state = PlayStopped;
    emPlayState m_wantedState = PlayStopped; // once it is loaded
    bool m_isStarting = false; // started() is due
    qint64 m_position = 0;
    qint64 m_duration = 0;
    int m_volume = 100;
    float m_speed = 1;
    int m_repeat = 0;
};
