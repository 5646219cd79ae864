/*
 * Builds the byte stream of a phone for the tests. Each message is a block of length, type and
 * payload; pictures and sounds put a header of four numbers before their data. A caller can make
 * that header lie while the data stays as it is.
 */
#include "phonebytes.h"

#include <QDataStream>
#include <QIODevice>

namespace PhoneBytes {

QByteArray block(quint8 type, const QByteArray &payload)
{
    QByteArray bytes;
    // The length is written highest byte first and counts the type byte but not itself, so
    // block(2) is 00 00 00 01 02.
    QDataStream(&bytes, QIODevice::WriteOnly) << quint32(payload.size() + 1) << type;
    return bytes + payload;
}

QByteArray picture(const QColor &color, const Picture &claims)
{
    QByteArray pixels;
    QDataStream pixelStream(&pixels, QIODevice::WriteOnly);
    // Only the pixels have their lowest byte first; the header below keeps QDataStream's big
    // endian default.
    pixelStream.setByteOrder(QDataStream::LittleEndian);
    for (int i = 0; i < 120 * 200; ++i)
        pixelStream << quint32(color.rgb());
    QByteArray payload;
    QDataStream(&payload, QIODevice::WriteOnly)
        << qint32(claims.dataSize == -2 ? pixels.size() : claims.dataSize) << qint32(claims.size.width())
        << qint32(claims.size.height()) << qint32(claims.format);
    return block(0, payload + pixels);
}

QByteArray sound(int frames, int channels, int sampleSize, int dataSize)
{
    QByteArray pcm;
    // A frame has 4 bytes whatever the header claims. The value flips every 50 frames, which as
    // 16-bit samples is a square wave between -7968 and 8224.
    for (int i = 0; i < frames; ++i)
        pcm += QByteArray(4, i / 50 % 2 ? char(0x20) : char(0xe0));
    QByteArray payload;
    QDataStream(&payload, QIODevice::WriteOnly) << qint32(dataSize == -2 ? pcm.size() : dataSize) << qint32(0)
                                                << qint32(channels) << qint32(sampleSize);
    return block(1, payload + pcm);
}

} // namespace PhoneBytes
