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
    void setShared(bool on) { m_shareSound = on; }
    void add(const QByteArray &pcm, int frames); // 2 channels, 16 bits, 44100 Hz

private:
    struct Block
    {
        QByteArray pcm;
        int frames;
    };

    void audioWorker();

    AudioPlayer *const m_localPlayer;
    AudioPlayer *const m_sharePlayer;
    std::atomic_bool m_playSound = false;
    std::atomic_bool m_shareSound = false;

    std::mutex m_audioMutex; // of the queue and its end
    std::condition_variable m_changed;
    QQueue<Block> m_audioQueue;
    bool m_workerRunning = true;
    std::thread m_audioThread;
};
