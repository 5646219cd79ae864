#pragma once

#include "livestream.h"

#include <map>
#include <memory>

class SoundOutput;

// Plays what a member's ClassSound sends.
class ClassSoundReceiver final : public QObject
{
    Q_OBJECT

public:
    explicit ClassSoundReceiver(quint64 uid);
    ~ClassSoundReceiver() override;

private:
    void play(const QByteArray &packet);

    StreamWatch m_watch;
    std::map<quint8, std::unique_ptr<SoundOutput>> m_outputs; // by source
};
