#pragma once

#include <QString>

#include <memory>
#include <mutex>

class ClassSoundReceiver;
class SoundOutput;

enum AudioPlayerType {
    LocalAudioPlayer = 4, // play() comes out of this computer
    MemberAudioPlayer = 6, // plays what the member of setUserId() shares; needs no play()
    ClassAudioPlayer
    = 8, // play() goes to the class while ShareAudioInfo lets it: 2 channels, 16 bits, 44100 Hz
};

// All on the GUI thread but play(), which may run on any and never waits for the device.
class AudioPlayer final
{
    Q_DISABLE_COPY(AudioPlayer)

public:
    explicit AudioPlayer(AudioPlayerType type);
    ~AudioPlayer();

    void setPcmFormat(int channels, int bits, int rate); // for the next start
    void setUserId(quint64 uid); // for the next start
    void setChannel(int) { } // a user has one

    void start(const QString &device, int, int); // empty: the system's default device
    void stop();
    void play(const char *pcm, int frames);

private:
    const AudioPlayerType m_type;
    const quint8 m_source;
    quint64 m_uid = 0;
    int m_channels = 2;
    int m_bits = 16;
    int m_rate = 44100;
    std::shared_ptr<ClassSoundReceiver> m_receiver;

    std::mutex m_mutex; // of what follows
    std::shared_ptr<SoundOutput> m_output;
    int m_bytesPerFrame = 0; // 0: stopped
};

AudioPlayer *CreateAudioPlayer(AudioPlayerType type, const QString &name, float, char *, int, bool, bool);
void DeleleAudioPlayer(AudioPlayer *player);
