/*
 * Plays blocks of PCM sound through two players, one of type LocalAudioPlayer and one of type
 * ClassAudioPlayer, from a single worker thread. add() queues a block under the mutex and wakes
 * audioWorker(), which takes the blocks in order and plays them with the mutex released, so
 * playback doesn't hold up the caller. Two atomic switches, both off at first, choose the outputs
 * anew for each block.
 */
#include "phonesound.h"

#include <KvoCamera/audioplayer.h>
#include <LinkEngine/model.h>

namespace {

AudioPlayer *createPlayer(AudioPlayerType type)
{
    AudioPlayer *player
        = CreateAudioPlayer(type, QStringLiteral("MirrorWidget"), 1.0f, nullptr, 0, false, false);
    player->setPcmFormat(2, 16, 44100);
    return player;
}

} // namespace

PhoneSound::PhoneSound()
    : m_localPlayer(createPlayer(LocalAudioPlayer))
    , m_sharePlayer(createPlayer(ClassAudioPlayer))
{
    m_sharePlayer->setUserId(Model::getLocalUserId());
    m_sharePlayer->setChannel(0);
    m_sharePlayer->start(QString(), 0, 0);
    // Last, since the worker may use the players and the queue at once.
    m_audioThread = std::thread(&PhoneSound::audioWorker, this);
}

PhoneSound::~PhoneSound()
{
    {
        const std::lock_guard<std::mutex> lock(m_audioMutex);
        // Set under the mutex, or the worker could miss it between testing its condition and
        // falling asleep, and join() would wait forever.
        m_workerRunning = false;
    }
    m_changed.notify_one();
    // The players may go only after the worker has left. It tests the end before the queue, so
    // blocks that still wait are dropped.
    m_audioThread.join();
    for (AudioPlayer *player : {m_localPlayer, m_sharePlayer}) {
        player->stop();
        DeleleAudioPlayer(player);
    }
}

void PhoneSound::setPlayedHere(bool on)
{
    if (on)
        m_localPlayer->start(QString(), 0, 0);
    else
        m_localPlayer->stop();
    m_playSound = on;
}

void PhoneSound::add(const QByteArray &pcm, int frames)
{
    {
        const std::lock_guard<std::mutex> lock(m_audioMutex);
        if (!m_playSound && !m_shareSound) {
            m_audioQueue.clear();
            return;
        }
        m_audioQueue.enqueue({pcm, frames});
    }
    m_changed.notify_one();
}

void PhoneSound::audioWorker()
{
    std::unique_lock<std::mutex> lock(m_audioMutex);
    while (true) {
        m_changed.wait(lock, [this] { return !m_workerRunning || !m_audioQueue.isEmpty(); });
        if (!m_workerRunning)
            return;
        const Block block = m_audioQueue.dequeue();
        lock.unlock();
        if (m_playSound)
            m_localPlayer->play(block.pcm.constData(), block.frames);
        if (m_shareSound)
            m_sharePlayer->play(block.pcm.constData(), block.frames);
        lock.lock();
    }
}
