/*
 * Plays the sound stream of one member, with a decoder and an output for each source in it. The
 * first byte of a packet picks the source, the rest is decoded, and the output is made once there
 * is something to play.
 */
#include "classsoundreceiver.h"

#include "classsound.h"
#include "soundoutput.h"

#include <QHash>

namespace {

constexpr size_t MostSources = 8; // at the same time

} // namespace

std::shared_ptr<ClassSoundReceiver> ClassSoundReceiver::of(quint64 uid)
{
    // Weak, so that a receiver ends with its last holder. An entry that has expired is replaced
    // under the same uid by the next caller.
    static QHash<quint64, std::weak_ptr<ClassSoundReceiver>> receivers;
    std::shared_ptr<ClassSoundReceiver> receiver = receivers.value(uid).lock();
    if (!receiver) {
        receiver.reset(new ClassSoundReceiver(uid));
        receivers.insert(uid, receiver);
    }
    return receiver;
}

ClassSoundReceiver::ClassSoundReceiver(quint64 uid)
    : m_watch(uid, ClassSound::Stream)
{
    connect(&m_watch, &StreamWatch::sound, this, &ClassSoundReceiver::play);
}

ClassSoundReceiver::~ClassSoundReceiver() = default;

void ClassSoundReceiver::play(const QByteArray &packet)
{
    if (packet.isEmpty())
        return;
    const quint8 number = quint8(packet.front());
    // A ninth number empties the map instead of being refused: numbers no longer in use would
    // otherwise hold their places. Sources that still play are made anew by their next packet.
    if (m_sources.size() >= MostSources && m_sources.count(number) == 0)
        m_sources.clear();
    Source &source = m_sources[number];
    const QByteArray pcm = source.decoder.decode(packet.mid(1));
    if (pcm.isEmpty())
        return;
    if (!source.output)
        source.output = std::make_unique<SoundOutput>(ClassSound::Channels, ClassSound::Rate);
    source.output->play(pcm.constData(), pcm.size());
}
