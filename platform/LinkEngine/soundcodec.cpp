/*
 * Packs 16-bit interleaved sound into AAC packets and unpacks it again, with libavcodec called
 * through Late. Coder opens the codec for either direction; Encoder collects bytes until a codec
 * frame is full, Decoder takes one packet at a time. A codec that can't be opened leaves the
 * context null, and then both return nothing.
 */
#include "soundcodec.h"

#include "classsound.h"

#include <KvoBase/avfunctions.h>

#include <algorithm>
#include <cmath>
#include <cstring>

namespace SoundCodec {

namespace {

constexpr int BitRate = 128000;
// One sample of 16 bits for each channel: 4 bytes with two channels.
constexpr int BytesPerFrame = 2 * ClassSound::Channels;
constexpr quint8 Format[] = {0x12, 0x10}; // as decoders want it told: AAC-LC, 44100 Hz, 2 channels

} // namespace

void Release::operator()(AVCodecContext *context) const
{
    Late::avcodec_free_context(&context);
}

void Release::operator()(AVFrame *frame) const
{
    Late::av_frame_free(&frame);
}

void Release::operator()(AVPacket *packet) const
{
    Late::av_packet_free(&packet);
}

Coder::Coder(bool encodes)
    : m_frame(Late::av_frame_alloc())
    , m_packet(Late::av_packet_alloc())
{
    const AVCodec *codec
        = encodes ? Late::avcodec_find_encoder(AV_CODEC_ID_AAC) : Late::avcodec_find_decoder(AV_CODEC_ID_AAC);
    if (!codec)
        return;
    m_context.reset(Late::avcodec_alloc_context3(codec));
    m_context->sample_rate = ClassSound::Rate;
    m_context->sample_fmt = AV_SAMPLE_FMT_FLTP;
    m_context->bit_rate = BitRate;
    Late::av_channel_layout_default(&m_context->ch_layout, ClassSound::Channels);
    if (!encodes) {
        // The context frees this memory itself, so it must come from libav's own allocator. The
        // zeroed padding is there because libav's readers may look past the end.
        m_context->extradata
            = static_cast<quint8 *>(Late::av_mallocz(sizeof(Format) + AV_INPUT_BUFFER_PADDING_SIZE));
        m_context->extradata_size = sizeof(Format);
        memcpy(m_context->extradata, Format, sizeof(Format));
    }
    if (Late::avcodec_open2(m_context.get(), codec, nullptr) < 0)
        m_context.reset();
}

Coder::~Coder() = default;

Encoder::Encoder()
    : Coder(true)
{
    if (!m_context)
        return;
    // Known only once the codec is open, so the frame gets its buffers here and not in Coder.
    m_frame->nb_samples = m_context->frame_size;
    m_frame->format = m_context->sample_fmt;
    Late::av_channel_layout_copy(&m_frame->ch_layout, &m_context->ch_layout);
    if (Late::av_frame_get_buffer(m_frame.get(), 0) < 0)
        m_context.reset();
}

QVector<QByteArray> Encoder::encode(const QByteArray &pcm)
{
    QVector<QByteArray> packets;
    if (!m_context)
        return packets;

    m_waiting += pcm;
    // With 1024 samples and two channels a frame takes 4096 bytes: of 10000 waiting bytes two
    // frames are encoded, and 1808 stay for the next call.
    const int size = m_frame->nb_samples * BytesPerFrame;
    int done = 0;
    // The encoder may still refer to the buffer of the frame before; making it writable gives a
    // new one then, so that samples in use aren't overwritten.
    for (; m_waiting.size() - done >= size && Late::av_frame_make_writable(m_frame.get()) == 0;
         done += size) {
        const auto *samples = reinterpret_cast<const qint16 *>(m_waiting.constData() + done);
        for (int channel = 0; channel < ClassSound::Channels; ++channel) {
            auto *plane = reinterpret_cast<float *>(m_frame->extended_data[channel]);
            // From interleaved to one plane for each channel, as the float planar format wants it:
            // -32768 becomes -1.0.
            for (int i = 0; i < m_frame->nb_samples; ++i)
                plane[i] = float(samples[i * ClassSound::Channels + channel]) / 32768.0f;
        }
        // Loses this frame only: the loop still moves on by its size.
        if (Late::avcodec_send_frame(m_context.get(), m_frame.get()) < 0)
            continue;
        // A frame needn't give a packet at once, since the encoder may hold some back; so all that
        // are ready are fetched.
        while (Late::avcodec_receive_packet(m_context.get(), m_packet.get()) == 0) {
            packets.append(QByteArray(reinterpret_cast<const char *>(m_packet->data), m_packet->size));
            Late::av_packet_unref(m_packet.get());
        }
    }
    m_waiting.remove(0, done);
    return packets;
}

Decoder::Decoder()
    : Coder(false)
{ }

QByteArray Decoder::decode(const QByteArray &packet)
{
    QByteArray pcm;
    // Allocates the data with the padding that the decoder needs, which the caller's QByteArray
    // doesn't promise.
    if (!m_context || packet.isEmpty() || Late::av_new_packet(m_packet.get(), packet.size()) != 0)
        return pcm;
    memcpy(m_packet->data, packet.constData(), size_t(packet.size()));
    const bool isTaken = Late::avcodec_send_packet(m_context.get(), m_packet.get()) == 0
        && Late::avcodec_receive_frame(m_context.get(), m_frame.get()) == 0;
    Late::av_packet_unref(m_packet.get());
    // A packet can decode to another format than the one set up. Its planes would be read wrongly
    // below, so it counts as damaged.
    const bool isOurs = isTaken && m_frame->format == AV_SAMPLE_FMT_FLTP
        && m_frame->ch_layout.nb_channels == ClassSound::Channels && m_frame->sample_rate == ClassSound::Rate;
    if (isOurs) {
        pcm.resize(m_frame->nb_samples * BytesPerFrame);
        auto *samples = reinterpret_cast<qint16 *>(pcm.data());
        for (int channel = 0; channel < ClassSound::Channels; ++channel) {
            const auto *plane = reinterpret_cast<const float *>(m_frame->extended_data[channel]);
            for (int i = 0; i < m_frame->nb_samples; ++i) {
                // Full scale 1.0 would become 32768, one more than qint16 holds, so it is cut to
                // 32767.
                const float sample = std::clamp(plane[i] * 32768.0f, -32768.0f, 32767.0f);
                samples[i * ClassSound::Channels + channel] = qint16(std::lrint(sample));
            }
        }
    }
    Late::av_frame_unref(m_frame.get());
    return pcm;
}

} // namespace SoundCodec
