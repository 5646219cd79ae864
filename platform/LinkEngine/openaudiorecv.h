#pragma once

#include <QtGlobal>

#include <memory>

class ClassSoundReceiver;

// Plays the sound that a member shares with the class, as long as it lives.
class OpenAudioRecv final
{
    Q_DISABLE_COPY(OpenAudioRecv)

public:
    explicit OpenAudioRecv(quint64 uid);
    ~OpenAudioRecv();

private:
    const std::shared_ptr<ClassSoundReceiver> m_receiver;
};
