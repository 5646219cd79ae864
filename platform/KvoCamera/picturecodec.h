#pragma once

#include <QByteArray>
#include <QImage>

#include <memory>

struct AVCodecContext;
struct AVFrame;
struct AVPacket;

// Pictures of a screen as a stream: each but the complete ones holds only what has changed. Colours are kept
// at full resolution, so that coloured text stays sharp. Each object belongs to one thread at a time.
namespace PictureCodec {

template <class T, void (*release)(T **)>
struct Release
{
    void operator()(T *object) const { release(&object); }
};
void freeContext(AVCodecContext **context);
void freeFrame(AVFrame **frame);
void freePacket(AVPacket **packet);
using Context = std::unique_ptr<AVCodecContext, Release<AVCodecContext, freeContext>>;
using Frame = std::unique_ptr<AVFrame, Release<AVFrame, freeFrame>>;
using Packet = std::unique_ptr<AVPacket, Release<AVPacket, freePacket>>;

class Encoder final
{
public:
    Encoder();

    // The first picture, and the first of another size, are always complete.
    struct Picture
    {
        QByteArray data; // empty: it could not be encoded
        bool isComplete = false;
    };
    static constexpr int Sharp = 18; // also text
    // quality: x264's rate factor, the smaller the better.
    Picture encode(const QImage &image, bool isComplete, int quality = Sharp);

private:
    bool open(const QSize &size);

    Context m_context;
    Frame m_frame;
    Packet m_packet;
    qint64 m_number = 0;
};

class Decoder final
{
public:
    Decoder();

    // In order, beginning with a complete one. Null: the data is damaged, or pictures before it are missing.
    QImage decode(const QByteArray &data, bool isComplete);

private:
    bool open();

    Context m_context;
    Frame m_frame;
    Packet m_packet;
};

} // namespace PictureCodec
