#include "classsoundreceiver.h"

#include "classsound.h"
#include "soundoutput.h"

#include <QHash>

namespace {

constexpr int BytesPerFrame = 2 * ClassSound::Channels;
constexpr size_t MostSources = 8; // at the same time

} // namespace

std::shared_ptr<ClassSoundReceiver> ClassSoundReceiver::of(quint64 uid)
{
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
    const int size = packet.size() - 1;
    if (size <= 0 || size % BytesPerFrame != 0)
        return;

    const quint8 source = quint8(packet.front());
    if (m_outputs.size() >= MostSources && m_outputs.count(source) == 0)
        m_outputs.clear();
    std::unique_ptr<SoundOutput> &output = m_outputs[source];
    if (!output)
        output = std::make_unique<SoundOutput>(ClassSound::Channels, ClassSound::Rate);
    output->play(packet.constData() + 1, size);
}
