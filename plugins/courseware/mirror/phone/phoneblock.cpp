/*
 * Cuts a stream into blocks, each a 32-bit size followed by that many bytes, the first of which is
 * the type. Pictures and sound begin with four 32-bit numbers, which are checked before any data
 * is used.
 */
#include "phoneblock.h"

#include <QDataStream>
#include <QIODevice>

namespace {

constexpr quint32 LargestBlock = 64 * 1024 * 1024; // a 4K picture has 33 MB
constexpr int LargestSide = 16384;
constexpr int BytesPerFrame = 4; // the players take 2 channels with 16 bits, and read that far

} // namespace

PhoneBlock::PhoneBlock(const QByteArray &block)
    : m_type(block.isEmpty() ? -1 : quint8(block.front()))
    , m_payload(block.mid(1))
{ }

QImage PhoneBlock::picture() const
{
    if (m_type != Picture)
        return QImage();

    QDataStream stream(m_payload);
    qint32 size = 0, width = 0, height = 0, format = 0;
    stream >> size >> width >> height >> format;
    const int start = int(stream.device()->pos());
    const bool isPlausible = stream.status() == QDataStream::Ok && size > 0
        && size <= m_payload.size() - start && width > 0 && width <= LargestSide && height > 0
        && height <= LargestSide && format > QImage::Format_Invalid && format < QImage::NImageFormats;
    if (!isPlausible)
        return QImage();

    const int depth = QImage(1, 1, QImage::Format(format)).depth();
    // Lines are padded to 32 bits: 5 pixels of 24 bits are 120 bits, so 4 words or 16 bytes. The
    // total is taken in 64 bits, as 16384 lines of 131072 bytes already exceed an int.
    const int lineSize = (width * depth + 31) / 32 * 4;
    if (qint64(lineSize) * height > size)
        return QImage();
    const auto *pixels = reinterpret_cast<const uchar *>(m_payload.constData()) + start;
    // The inner image only points into m_payload; the copy outlives the block.
    return QImage(pixels, width, height, lineSize, QImage::Format(format)).copy();
}

PhoneBlock::Pcm PhoneBlock::sound() const
{
    if (m_type != Sound)
        return {};

    QDataStream stream(m_payload);
    qint32 size = 0, unused = 0, channels = 0, sampleSize = 0;
    stream >> size >> unused >> channels >> sampleSize;
    const int start = int(stream.device()->pos());
    if (stream.status() != QDataStream::Ok || size <= 0 || size > m_payload.size() - start
        || qint64(channels) * sampleSize != BytesPerFrame)
        return {};
    // Rounded down: 10 bytes count as 2 frames, 3 bytes as none.
    return {m_payload.mid(start, size), size / BytesPerFrame};
}

PhoneBlockReader::Result PhoneBlockReader::read(QIODevice &device, PhoneBlock &block)
{
    // The size is kept between calls, so a block that arrives in pieces has its size read only
    // once.
    if (m_blockSize == 0) {
        if (device.bytesAvailable() < qint64(sizeof m_blockSize))
            return Incomplete;
        QDataStream(&device) >> m_blockSize;
        if (m_blockSize == 0 || m_blockSize > LargestBlock)
            return Broken;
    }
    if (device.bytesAvailable() < m_blockSize)
        return Incomplete;
    block = PhoneBlock(device.read(std::exchange(m_blockSize, 0)));
    return Read;
}
