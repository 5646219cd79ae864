#pragma once

#include <QImage>

// The number of the frame of a sample clip that the picture shows, read from the bars at its bottom. -1:
// none.
inline int frameNumber(const QImage &picture)
{
    constexpr int Bits = 10;
    if (picture.isNull() || picture.pixelColor(picture.width() / 2, 4).value() < 60)
        return -1;
    int number = 0;
    for (int bit = 0; bit < Bits; ++bit) {
        const int x = (2 * bit + 1) * picture.width() / (2 * Bits);
        if (picture.pixelColor(x, picture.height() * 9 / 10).value() > 200)
            number |= 1 << bit;
    }
    return number;
}
