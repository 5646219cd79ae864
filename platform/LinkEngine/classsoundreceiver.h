#pragma once

#include "livestream.h"
#include "soundcodec.h"

#include <map>
#include <memory>

class SoundOutput;

// Plays what a member's ClassSound sends. One for all who want to hear him, else he would be heard twice.
class ClassSoundReceiver final : public QObject
{
    Q_OBJECT

public:
    static std::shared_ptr<ClassSoundReceiver> of(quint64 uid);
    ~ClassSoundReceiver() override;

private:
    explicit ClassSoundReceiver(quint64 uid);
    void play(const QByteArray &packet);

    struct Source
    {
        SoundCodec::Decoder decoder;
        std::unique_ptr<SoundOutput> output;
    };

    StreamWatch m_watch;
    std::map<quint8, Source> m_sources;
};
