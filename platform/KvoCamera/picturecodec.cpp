/*
 * Turns pictures into H.264 packets and back through FFmpeg. The encoder converts an image to
 * three planes of full size, hands them to libx264 and takes one packet; the decoder goes the
 * other way. Both keep their context between calls, since a packet that isn't complete builds on
 * those before it. The encoder opens a new context for another size; the decoder drops its own
 * after a failure and waits for a complete picture.
 */
#include "picturecodec.h"

#include <KvoBase/avfunctions.h>

#include <climits>
#include <cstring>

// The loops over all pixels are most of the work, in a debug build too.
#pragma GCC optimize("O3")

namespace PictureCodec {

namespace {

constexpr int Threads = 2;
constexpr int LargestSide = 8192; // of what others send

// Full range, ITU-R BT.601, in 1/256.
void toPlanes(const QImage &image, AVFrame &frame)
{
    const int width = image.width();
    for (int row = 0; row < image.height(); ++row) {
        const auto *pixels = reinterpret_cast<const quint32 *>(image.constScanLine(row));
        uint8_t *__restrict luma = frame.data[0] + row * frame.linesize[0];
        uint8_t *__restrict blue = frame.data[1] + row * frame.linesize[1];
        uint8_t *__restrict red = frame.data[2] + row * frame.linesize[2];
        for (int column = 0; column < width; ++column) {
            const int r = int(pixels[column] >> 16 & 0xff);
            const int g = int(pixels[column] >> 8 & 0xff);
            const int b = int(pixels[column] & 0xff);
            // The weights add up to 256 and 128 rounds: white gives (65280 + 128) >> 8 = 255, so
            // nothing needs clamping.
            luma[column] = uint8_t((77 * r + 150 * g + 29 * b + 128) >> 8);
            // The weights add up to 0, so grey gives 128. Adding 127 keeps pure blue at (32640 +
            // 127) >> 8 = 127, then 255; with 128 it would be 256, which is 0 in a byte.
            blue[column] = uint8_t(((-43 * r - 85 * g + 128 * b + 127) >> 8) + 128);
            red[column] = uint8_t(((128 * r - 107 * g - 21 * b + 127) >> 8) + 128);
        }
    }
}

inline quint32 clamped(int value)
{
    return quint32(value < 0 ? 0 : value > 255 ? 255 : value);
}

QImage fromPlanes(const AVFrame &frame)
{
    QImage image(frame.width, frame.height, QImage::Format_RGB32);
    for (int row = 0; row < frame.height; ++row) {
        auto *__restrict pixels = reinterpret_cast<quint32 *>(image.scanLine(row));
        const uint8_t *luma = frame.data[0] + row * frame.linesize[0];
        const uint8_t *blue = frame.data[1] + row * frame.linesize[1];
        const uint8_t *red = frame.data[2] + row * frame.linesize[2];
        for (int column = 0; column < frame.width; ++column) {
            const int y = luma[column] * 256 + 128;
            const int u = blue[column] - 128;
            const int v = red[column] - 128;
            // The planes can hold what no RGB colour gives: luma 255 with red 255 makes (65408 +
            // 45593) >> 8 = 433. Unclamped, it would spill into the bits of its neighbours.
            pixels[column] = 0xff000000 | clamped((y + 359 * v) >> 8) << 16
                | clamped((y - 88 * u - 183 * v) >> 8) << 8 | clamped((y + 454 * u) >> 8);
        }
    }
    return image;
}

} // namespace

// The header only declares FFmpeg's types; these wrappers let its Release free them without
// including FFmpeg there.
void freeContext(AVCodecContext **context)
{
    Late::avcodec_free_context(context);
}

void freeFrame(AVFrame **frame)
{
    Late::av_frame_free(frame);
}

void freePacket(AVPacket **packet)
{
    Late::av_packet_free(packet);
}

// --- Encoder

Encoder::Encoder()
    : m_packet(Late::av_packet_alloc())
{ }

bool Encoder::open(const QSize &size)
{
    // Without a frame the next encode() tries to open again, should the codec not be found or not
    // open.
    m_frame.reset();
    m_context.reset();
    const AVCodec *codec = Late::avcodec_find_encoder_by_name("libx264");
    if (!codec)
        return false;

    m_context.reset(Late::avcodec_alloc_context3(codec));
    m_context->width = size.width();
    m_context->height = size.height();
    m_context->pix_fmt = AV_PIX_FMT_YUV444P;
    m_context->color_range = AVCOL_RANGE_JPEG;
    m_context->time_base = {1, 15};
    m_context->gop_size = INT_MAX; // complete pictures only when somebody needs one
    // With zerolatency this makes each picture give its packet at once; encode() asks for it right
    // after sending.
    m_context->max_b_frames = 0;
    m_context->thread_count = Threads;
    Late::av_opt_set(m_context->priv_data, "preset", "ultrafast", 0);
    Late::av_opt_set(m_context->priv_data, "tune", "zerolatency", 0);
    Late::av_opt_set_int(m_context->priv_data, "crf", Sharp, 0);
    Late::av_opt_set(m_context->priv_data, "forced-idr", "1", 0);
    Late::av_opt_set(m_context->priv_data, "x264-params", "log=-1:scenecut=0", 0);
    if (Late::avcodec_open2(m_context.get(), codec, nullptr) < 0) {
        m_context.reset();
        return false;
    }

    m_frame.reset(Late::av_frame_alloc());
    m_frame->format = m_context->pix_fmt;
    m_frame->width = size.width();
    m_frame->height = size.height();
    return Late::av_frame_get_buffer(m_frame.get(), 0) == 0;
}

Encoder::Picture Encoder::encode(const QImage &image, bool isComplete, int quality)
{
    if (image.isNull())
        return {};
    const bool isSameSize = m_frame && image.size() == QSize(m_frame->width, m_frame->height);
    if (!isSameSize && !open(image.size()))
        return {};

    const bool isRgb = image.format() == QImage::Format_RGB32 || image.format() == QImage::Format_ARGB32
        || image.format() == QImage::Format_ARGB32_Premultiplied;
    // The encoder may still refer to the last picture's buffer; the frame then gets another one to
    // write into.
    if (Late::av_frame_make_writable(m_frame.get()) < 0)
        return {};
    toPlanes(isRgb ? image : image.convertToFormat(QImage::Format_RGB32), *m_frame);
    Late::av_opt_set_int(m_context->priv_data, "crf", quality, 0); // from this picture on
    m_frame->pts = m_number++;
    m_frame->pict_type = isComplete || !isSameSize ? AV_PICTURE_TYPE_I : AV_PICTURE_TYPE_NONE;

    Picture picture;
    if (Late::avcodec_send_frame(m_context.get(), m_frame.get()) < 0
        || Late::avcodec_receive_packet(m_context.get(), m_packet.get()) < 0)
        return picture;
    // Copied, because the unref below gives up the packet's own bytes.
    picture.data = QByteArray(reinterpret_cast<const char *>(m_packet->data), m_packet->size);
    picture.isComplete = m_packet->flags & AV_PKT_FLAG_KEY;
    Late::av_packet_unref(m_packet.get());
    return picture;
}

// --- Decoder

Decoder::Decoder()
    : m_frame(Late::av_frame_alloc())
    , m_packet(Late::av_packet_alloc())
{ }

bool Decoder::open()
{
    const AVCodec *codec = Late::avcodec_find_decoder(AV_CODEC_ID_H264);
    if (!codec)
        return false;
    m_context.reset(Late::avcodec_alloc_context3(codec));
    m_context->flags |= AV_CODEC_FLAG_LOW_DELAY;
    m_context->thread_count = Threads;
    m_context->thread_type = FF_THREAD_SLICE; // frame threads would hold pictures back
    // The limit is on the product, 67108864 pixels, not on each side: 16384 by 4096 is within it
    // too.
    m_context->max_pixels = qint64(LargestSide) * LargestSide;
    if (Late::avcodec_open2(m_context.get(), codec, nullptr) == 0)
        return true;
    m_context.reset();
    return false;
}

QImage Decoder::decode(const QByteArray &data, bool isComplete)
{
    // Damaged pictures leave the decoder in a state of its own: a complete one begins anew.
    if (!m_context && (!isComplete || !open()))
        return {};

    QImage image;
    // FFmpeg may read a little past the end of the data; av_new_packet() allocates that padding,
    // which a QByteArray doesn't promise.
    if (!data.isEmpty() && Late::av_new_packet(m_packet.get(), data.size()) == 0) {
        memcpy(m_packet->data, data.constData(), size_t(data.size()));
        const bool isTaken = Late::avcodec_send_packet(m_context.get(), m_packet.get()) == 0
            && Late::avcodec_receive_frame(m_context.get(), m_frame.get()) == 0;
        // Full-range 4:4:4, as the encoder sends it. fromPlanes() reads three planes of full size
        // and would run past the end of the smaller ones of 4:2:0.
        if (isTaken && m_frame->format == AV_PIX_FMT_YUVJ444P && m_frame->decode_error_flags == 0)
            image = fromPlanes(*m_frame);
        Late::av_packet_unref(m_packet.get());
        Late::av_frame_unref(m_frame.get());
    }
    // Without a context, pictures that aren't complete give null until a complete one opens
    // another.
    if (image.isNull())
        m_context.reset();
    return image;
}

} // namespace PictureCodec
