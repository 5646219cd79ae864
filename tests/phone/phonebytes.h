#pragma once

#include <QByteArray>
#include <QColor>
#include <QSize>

// What the program that receives phones says, byte by byte.
namespace PhoneBytes {

// Overrides what a block says of itself.
struct Picture
{
    QSize size{120, 200};
    int format = 4; // QImage::Format_RGB32
    int dataSize = -2; // -2: what there is
};

QByteArray block(quint8 type, const QByteArray &payload = {});
QByteArray picture(const QColor &color, const Picture &claims = {}); // 120 × 200
QByteArray sound(int frames, int channels = 2, int sampleSize = 2, int dataSize = -2); // loud

const QByteArray Start = block(2);
const QByteArray Stop = block(3);

} // namespace PhoneBytes
