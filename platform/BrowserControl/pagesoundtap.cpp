/*
 * Records a single stream of the sound server and sends it to the class in pieces of at least 20
 * ms. The server's onConnected makes the recording stream, whose callbacks then lead to
 * onStateChanged and read; m_heard collects the samples between two sendings.
 */
#include "pagesoundtap.h"

#include <LinkEngine/classsound.h>

#include <pulse/stream.h>
#include <pulse/timeval.h>

namespace {

// Two bytes a sample, 50 packets a second: 48000 Hz in stereo would make 3840 bytes.
constexpr int PacketSize = ClassSound::Rate * ClassSound::Channels * 2 / 50; // 20 ms

} // namespace

PageSoundTap::PageSoundTap(const std::shared_ptr<SoundServer> &server, uint32_t sound)
    : m_server(server)
    , m_sound(sound)
    , m_source(ClassSound::newSource())
{
    m_server->add(this);
}

PageSoundTap::~PageSoundTap()
{
    m_server->remove(this);
    // The stream's callbacks hold a bare pointer to this object, so the stream has to end before
    // the object does.
    const SoundServer::Lock lock(*m_server);
    SoundServer::end(m_stream);
}

void PageSoundTap::onConnected(pa_context *context)
{
    const pa_sample_spec format{PA_SAMPLE_S16NE, ClassSound::Rate, ClassSound::Channels};
    m_stream = pa_stream_new(context, "shared page", &format, nullptr);
    if (!m_stream)
        return;
    pa_stream_set_state_callback(
        m_stream, [](pa_stream *, void *tap) { static_cast<PageSoundTap *>(tap)->onStateChanged(); }, this);
    pa_stream_set_read_callback(
        m_stream, [](pa_stream *, size_t, void *tap) { static_cast<PageSoundTap *>(tap)->read(); }, this);
    // Has to be set before the stream connects.
    pa_stream_set_monitor_stream(m_stream, m_sound);
    pa_buffer_attr buffer;
    buffer.maxlength = buffer.tlength = buffer.prebuf = buffer.minreq = uint32_t(-1);
    buffer.fragsize = uint32_t(pa_usec_to_bytes(20 * PA_USEC_PER_MSEC, &format));
    pa_stream_connect_record(m_stream, nullptr, &buffer, PA_STREAM_ADJUST_LATENCY);
}

// When the sound moves to another device, the server ends what listens to it.
void PageSoundTap::onStateChanged()
{
    const pa_stream_state_t state = pa_stream_get_state(m_stream);
    if (state == PA_STREAM_READY) {
        // Only a stream that was ready is made anew after a failure. Otherwise one that can't
        // start would be tried without end.
        m_isListening = true;
    } else if (state == PA_STREAM_FAILED && std::exchange(m_isListening, false)) {
        // Fetched first, because onLost ends the stream that knows it.
        pa_context *context = pa_stream_get_context(m_stream);
        onLost();
        onConnected(context);
    }
}

void PageSoundTap::read()
{
    while (pa_stream_readable_size(m_stream) > 0) {
        const void *pcm = nullptr;
        size_t size = 0;
        if (pa_stream_peek(m_stream, &pcm, &size) != 0 || size == 0)
            break;
        // A hole has a size but no data, and must be dropped like the rest to get on.
        if (pcm) // else a hole
            m_heard.append(static_cast<const char *>(pcm), int(size));
        pa_stream_drop(m_stream);
    }
    if (m_heard.size() >= PacketSize)
        ClassSound::instance()->send(m_source, std::exchange(m_heard, QByteArray()));
}
