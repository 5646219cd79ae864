#pragma once

#include <QByteArray>
#include <QVector>

#include <memory>

struct AVCodecContext;
struct AVFrame;
struct AVPacket;

// Sound on its way through the class, in a tenth of its size: AAC of ClassSound's format. Each object belongs
// to one source and one thread.
namespace SoundCodec {

struct Release
{
    void operator()(AVCodecContext *context) const;
    void operator()(AVFrame *frame) const;
    void operator()(AVPacket *packet) const;
};

class Coder
{
protected:
    explicit Coder(bool encodes);
    ~Coder();

    std::unique_ptr<AVCodecContext, Release> m_context; // null: there is no such codec
    std::unique_ptr<AVFrame, Release> m_frame;
    std::unique_ptr<AVPacket, Release> m_packet;
};

class Encoder final : private Coder
{
public:
    Encoder();

    // The packets that are full by now. What is left over waits for the next call.
    QVector<QByteArray> encode(const QByteArray &pcm);

private:
    QByteArray m_waiting;
};

class Decoder final : private Coder
{
public:
    Decoder();

    // Of a packet; some may be missing before it. Empty: it is damaged.
    QByteArray decode(const QByteArray &packet);
};

} // namespace SoundCodec
