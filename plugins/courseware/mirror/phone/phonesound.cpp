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
    m_thread = std::thread(&PhoneSound::work, this);
}

PhoneSound::~PhoneSound()
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_isEnding = true;
    }
    m_changed.notify_one();
    m_thread.join();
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
    m_isPlayedHere = on;
}

void PhoneSound::add(const QByteArray &pcm, int frames)
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        if (!m_isPlayedHere && !m_isShared) {
            m_queue.clear();
            return;
        }
        m_queue.enqueue({pcm, frames});
    }
    m_changed.notify_one();
}

void PhoneSound::work()
{
    std::unique_lock<std::mutex> lock(m_mutex);
    while (true) {
        m_changed.wait(lock, [this] { return m_isEnding || !m_queue.isEmpty(); });
        if (m_isEnding)
            return;
        const Block block = m_queue.dequeue();
        lock.unlock();
        if (m_isPlayedHere)
            m_localPlayer->play(block.pcm.constData(), block.frames);
        if (m_isShared)
            m_sharePlayer->play(block.pcm.constData(), block.frames);
        lock.lock();
    }
}
