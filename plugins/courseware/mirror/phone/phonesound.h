#pragma once

#include <QByteArray>
#include <QQueue>

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

class AudioPlayer;

// Plays a phone's sound here and in the class, on a thread of its own.
class PhoneSound final
{
    Q_DISABLE_COPY(PhoneSound)

public:
    PhoneSound();
    ~PhoneSound();

    void setPlayedHere(bool on);
    void setShared(bool on) { m_isShared = on; }
    void add(const QByteArray &pcm, int frames); // 2 channels, 16 bits, 44100 Hz

private:
    struct Block
    {
        QByteArray pcm;
        int frames;
    };

    void work();

    AudioPlayer *const m_localPlayer;
    AudioPlayer *const m_sharePlayer;
    std::atomic_bool m_isPlayedHere = false;
    std::atomic_bool m_isShared = false;

    std::mutex m_mutex; // of the queue and its end
    std::condition_variable m_changed;
    QQueue<Block> m_queue;
    bool m_isEnding = false;
    std::thread m_thread;
};
