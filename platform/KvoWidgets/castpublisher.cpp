/*
 * Passes each picture to both live screens, and sound to either or both of two audio players. The
 * players are started on construction and run until destruction, whether or not anything is
 * played.
 */
#include "castpublisher.h"

#include <KvoCamera/audioplayer.h>

namespace {

constexpr uint OrdinaryCast = 14; // type of the live screen
constexpr uint OtherCast = 15;
constexpr int BytesPerFrame = 4;

AudioPlayer *startPlayer(AudioPlayerType type)
{
    AudioPlayer *player = CreateAudioPlayer(type, QStringLiteral("Casting"), 1.0f, nullptr, 0, false, false);
    player->start(QString(), 0, 0);
    return player;
}

} // namespace

CastPublisher::CastPublisher()
    : m_ordinary({}, OrdinaryCast, 1.0f)
    , m_other({}, OtherCast, 1.0f)
    , m_speakers(startPlayer(LocalAudioPlayer))
    , m_class(startPlayer(ClassAudioPlayer))
{ }

CastPublisher::~CastPublisher()
{
    DeleleAudioPlayer(m_class);
    DeleleAudioPlayer(m_speakers);
}

void CastPublisher::show(const QImage &picture)
{
    m_ordinary.sendBrowerImage(picture);
    m_other.sendBrowerImage(picture);
}

void CastPublisher::play(const QByteArray &pcm, bool here, bool inClass)
{
    // The player wants frames, not bytes: 4096 bytes are 1024 frames of two 16-bit channels. An
    // incomplete frame at the end isn't counted.
    if (here)
        m_speakers->play(pcm.constData(), pcm.size() / BytesPerFrame);
    if (inClass)
        m_class->play(pcm.constData(), pcm.size() / BytesPerFrame);
}
