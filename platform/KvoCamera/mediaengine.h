#pragma once

#include <QObject>

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <vector>

struct mpv_handle;

// One file in libmpv, paused until told otherwise. Lives on the GUI thread and never waits for the decoder.
// Times are in ms.
class MediaEngine final : public QObject
{
    Q_OBJECT

public:
    explicit MediaEngine(bool withPicture);
    ~MediaEngine() override;

    // Else the first film waits for the library's own start. On any thread.
    static void loadLibrary();

    mpv_handle *handle() const { return m_handle.get(); } // null: libmpv refuses to work here
    const std::shared_ptr<mpv_handle> &player() const { return m_handle; }
    // An end waits for the player, which may hang in looking up a name or at a sound device.
    static void endInBackground(std::function<void()> end);

    void load(const QString &source);
    void setPaused(bool paused);
    void seek(qint64 position);
    bool isAtEnd() const { return m_isAtEnd; }
    void setVolume(int volume);
    void setSpeed(double speed);
    void setRepeated(bool repeated);

signals:
    void ready(qint64 duration); // the first picture is there, or the sound
    void durationChanged(qint64 duration);
    void moved(qint64 position); // not on the way to the place of a seek
    void seeked();
    void waiting(bool isWaiting); // for the bytes of its next picture
    void ended(); // it stands still at the end
    void failed(int mpvError); // nothing more comes

private:
    // then hears the values, NaN for one that the player doesn't know, and nothing while that hangs.
    using Answer = std::function<void(const std::vector<double> &values)>;
    void ask(const std::vector<const char *> &properties, const Answer &then);
    void onAnswer(quint64 question, double value);

    void wakeUp();
    void processEvents();
    void turnUpright();
    void onPropertyChanged(quint64 property, const void *value);
    void onRestart();
    void updateWaiting();
    void onMoved(qint64 position);
    void moveTo(qint64 position);
    void lookForEnd();
    void onEnd();
    bool isCutOff(double duration, double read, double size) const;

    const bool m_hasPicture;
    std::atomic_bool m_isWoken = false;
    std::shared_ptr<mpv_handle> m_handle;
    bool m_isReady = false;
    bool m_isPaused = true;
    bool m_isSeekable = true; // not all streams are
    bool m_isRepeated = false;
    bool m_isAtEnd = false;
    qint64 m_position = 0; // or where it was sent
    quint64 m_lastSeek = 0;
    quint64 m_takenSeek = 0; // the last one that the decoder has begun with
    bool m_isSeeking = false;
    bool m_lacksBytes = false;
    bool m_isWaiting = false;
    bool m_hadSound = false;
    bool m_hasLostSound = false; // its server has ended; where there never was one nothing is tried again

    struct Question
    {
        size_t count;
        Answer then;
        std::vector<double> values; // so far
    };
    std::map<quint64, Question> m_questions;
    quint64 m_lastQuestion = 0;
};
