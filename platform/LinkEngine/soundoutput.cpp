/*
 * Queues 16-bit sound and feeds it to a PulseAudio stream as fast as the server takes it. play()
 * fills the queue on the caller's thread; flush() empties it, both from there and from the
 * stream's callbacks. The SoundServer's lock guards the queue and the stream between those
 * threads. The stream comes with a connection and goes with it, while the queue outlives both.
 */
#include "soundoutput.h"

#include <pulse/stream.h>
#include <pulse/timeval.h>

#include <algorithm>

namespace {

constexpr int BytesPerSample = 2;

constexpr int MostWaitingMs = 1000;

// After a gap in the line all that was held up comes at once, and what plays then would stay late. What
// always waits is dropped; what waits now and then is needed where sound comes in bursts.
constexpr int LateMs = 200;
constexpr int LeftWaitingMs = 50;
constexpr int JudgedMs = 2000;

} // namespace

SoundOutput::SoundOutput(int channels, int rate, const QByteArray &device)
    : m_channels(channels)
    , m_rate(rate)
    , m_device(device)
    , m_server(SoundServer::instance())
{
    m_server->add(this);
}

SoundOutput::~SoundOutput()
{
    // First, so that no new connection can make another stream after this one has ended. It takes
    // the lock itself.
    m_server->remove(this);
    const SoundServer::Lock lock(*m_server);
    SoundServer::end(m_stream);
}

void SoundOutput::onConnected(pa_context *context)
{
    const pa_sample_spec format{PA_SAMPLE_S16NE, uint32_t(m_rate), uint8_t(m_channels)};
    m_stream = pa_stream_new(context, "sound", &format, nullptr);
    if (!m_stream)
        return;

    // Once the stream is ready, this sends what play() has queued before.
    pa_stream_set_state_callback(
        m_stream, [](pa_stream *, void *output) { static_cast<SoundOutput *>(output)->flush(); }, this);
    pa_stream_set_write_callback(
        m_stream, [](pa_stream *, size_t, void *output) { static_cast<SoundOutput *>(output)->flush(); },
        this);
    pa_buffer_attr buffer;
    buffer.maxlength = buffer.minreq = buffer.fragsize = uint32_t(-1);
    // The server aims at 100 ms in its buffer and starts to play with 20 ms.
    buffer.tlength = uint32_t(pa_usec_to_bytes(100 * PA_USEC_PER_MSEC, &format));
    buffer.prebuf = uint32_t(pa_usec_to_bytes(20 * PA_USEC_PER_MSEC, &format));
    pa_stream_connect_playback(m_stream, m_device.isEmpty() ? nullptr : m_device.constData(), &buffer,
        PA_STREAM_ADJUST_LATENCY, nullptr, nullptr);
}

void SoundOutput::play(const char *pcm, int size)
{
    const SoundServer::Lock lock(*m_server);
    m_waiting.append(pcm, size);
    flush();
    if (m_waiting.size() > bytesIn(MostWaitingMs))
        m_waiting.remove(0, m_waiting.size() - bytesIn(MostWaitingMs));

    m_leastWaiting = std::min(m_leastWaiting, m_waiting.size());
    // Time is measured by the sound that came, not by a clock. If at least 500 ms waited
    // throughout 2 s of it, 450 ms are dropped and 50 ms stay.
    m_judged += size;
    if (m_judged < bytesIn(JudgedMs))
        return;
    if (m_leastWaiting > bytesIn(LateMs))
        m_waiting.remove(0, m_leastWaiting - bytesIn(LeftWaitingMs));
    m_leastWaiting = m_waiting.size();
    m_judged = 0;
}

int SoundOutput::bytesIn(int ms) const
{
    // Rounded to whole samples before the channels count, so a cut doesn't swap left and right. 50
    // ms at 44100 Hz in stereo: 2205 * 4 = 8820 bytes.
    return int(qint64(m_rate) * ms / 1000) * m_channels * BytesPerSample;
}

void SoundOutput::flush()
{
    if (!m_stream || pa_stream_get_state(m_stream) != PA_STREAM_READY)
        return;
    const size_t size = std::min(pa_stream_writable_size(m_stream), size_t(m_waiting.size()));
    if (size > 0 && pa_stream_write(m_stream, m_waiting.constData(), size, nullptr, 0, PA_SEEK_RELATIVE) == 0)
        m_waiting.remove(0, int(size));
}
