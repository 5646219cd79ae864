/*
 * Keeps a picture with a row of copies, each half as large as the one before, and picks the
 * smallest that covers a wanted size. All the work is done in the constructor; later calls only
 * look up.
 */
#include "scaledpicture.h"

namespace {

constexpr int SmallestSide = 32; // scaled down by more than half at once, thin lines drop out

// The mean of each four pixels. Qt's own scaling takes several times as long.
QImage half(const QImage &image)
{
    const int width = image.width() / 2;
    const int height = image.height() / 2;
    QImage halved(width, height, image.format());
    // Equal bits plus half of the differing ones, for four channels at once. The mask clears each
    // channel's lowest bit, which the shift would push into its neighbour: 5 and 8 give 0 + 6.
    const auto mean = [](quint32 a, quint32 b) { return (a & b) + (((a ^ b) & 0xfefefefeu) >> 1); };
    for (int y = 0; y < height; ++y) {
        const auto *upper = reinterpret_cast<const quint32 *>(image.constScanLine(2 * y));
        const auto *lower = reinterpret_cast<const quint32 *>(image.constScanLine(2 * y + 1));
        auto *line = reinterpret_cast<quint32 *>(halved.scanLine(y));
        for (int x = 0; x < width; ++x)
            line[x] = mean(mean(upper[2 * x], lower[2 * x + 1]), mean(upper[2 * x + 1], lower[2 * x]));
    }
    return halved;
}

} // namespace

ScaledPicture::ScaledPicture(const QImage &upright)
{
    if (upright.isNull())
        return;
    // half() needs 32 bits per pixel, and premultiplied colours keep transparent pixels from
    // tinting the mean.
    m_levels = {upright.convertToFormat(
        upright.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32)};
    // 4000 x 3000 goes down to 62 x 46 and stops, as 46 is below 64.
    while (qMin(m_levels.last().width(), m_levels.last().height()) >= 2 * SmallestSide)
        m_levels.append(half(m_levels.last()));
}

const QImage &ScaledPicture::full() const
{
    static const QImage none;
    return isNull() ? none : m_levels.first();
}

const QImage &ScaledPicture::atLeast(const QSize &size) const
{
    for (int level = m_levels.size() - 1; level > 0; --level) {
        if (m_levels[level].width() >= size.width() && m_levels[level].height() >= size.height())
            return m_levels[level];
    }
    return full();
}
