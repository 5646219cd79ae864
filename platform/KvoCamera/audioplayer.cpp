/*
 * Passes PCM either to a SoundOutput on this computer or to ClassSound, as the type decides in
 * start(). For a member it just holds a ClassSoundReceiver, and play() has nothing to do. start()
 * and stop() exchange the output under m_mutex, while play() takes its own reference there and
 * plays after unlocking.
 */
#include "audioplayer.h"

#include <LinkEngine/classsound.h>
#include <LinkEngine/classsoundreceiver.h>
#include <LinkEngine/soundoutput.h>

AudioPlayer::AudioPlayer(AudioPlayerType type)
    : m_type(type)
    , m_source(ClassSound::newSource())
{ }

AudioPlayer::~AudioPlayer() = default;

void AudioPlayer::setPcmFormat(int channels, int bits, int rate)
{
    m_channels = channels;
    m_bits = bits;
    m_rate = rate;
}

void AudioPlayer::setUserId(quint64 uid)
{
    m_uid = uid;
}

void AudioPlayer::start(const QString &device, int, int)
{
    stop();
    if (m_type == MemberAudioPlayer) {
        if (m_uid != 0)
            m_receiver = ClassSoundReceiver::of(m_uid);
        return;
    }
    const bool isForClass = m_type == ClassAudioPlayer;
    if (m_bits != 16 || (isForClass && (m_channels != ClassSound::Channels || m_rate != ClassSound::Rate))) {
        qWarning("AudioPlayer can't play %d bits, %d channels, %d Hz", m_bits, m_channels, m_rate);
        return;
    }
    // Opened before the lock is taken, so that play() doesn't wait for it.
    auto output = isForClass ? nullptr : std::make_shared<SoundOutput>(m_channels, m_rate, device.toUtf8());
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_output = output;
    m_bytesPerFrame = m_channels * m_bits / 8;
}

void AudioPlayer::stop()
{
    m_receiver.reset();
    std::shared_ptr<SoundOutput> output; // ends without the lock
    // Locals are destroyed in reverse order: declared after the output, the lock is released
    // first.
    const std::lock_guard<std::mutex> lock(m_mutex);
    output.swap(m_output);
    m_bytesPerFrame = 0;
}

void AudioPlayer::play(const char *pcm, int frames)
{
    std::shared_ptr<SoundOutput> output;
    int size;
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        output = m_output;
        // Two channels of 16 bits make 4 bytes per frame, so 441 frames are 1764 bytes. After
        // stop() the result is 0, which ends the call below.
        size = frames * m_bytesPerFrame;
    }
    if (size <= 0)
        return;
    if (output)
        output->play(pcm, size);
    else
        ClassSound::instance()->send(m_source, QByteArray(pcm, size));
}

AudioPlayer *CreateAudioPlayer(AudioPlayerType type, const QString &, float, char *, int, bool, bool)
{
    return new AudioPlayer(type);
}

void DeleleAudioPlayer(AudioPlayer *player)
{
    delete player;
}
