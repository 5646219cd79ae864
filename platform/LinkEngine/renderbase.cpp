/*
 * Turns raw frames into QImages and hands each to drawImage(), so that a renderer draws only one
 * kind of picture. Both YUV forms end in fromPlanes(): one cuts its planes out of a single buffer,
 * the other takes them as they are. Frames with impossible sizes are dropped, and what was shown
 * before stays.
 */
#include "renderbase.h"

namespace {

// Video range in fixed point, scaled by 256: luma 16 with neutral chroma 128 gives 128 >> 8 = 0,
// black; luma 235 gives 65390 >> 8 = 255, white. Each chroma byte serves two columns and two rows.
QImage fromPlanes(const uchar *const planes[3], const int lineSizes[3], int width, int height)
{
    QImage image(width, height, QImage::Format_RGB32);
    for (int row = 0; row < height; ++row) {
        auto *pixels = reinterpret_cast<QRgb *>(image.scanLine(row));
        const uchar *luma = planes[0] + row * lineSizes[0];
        const uchar *blue = planes[1] + row / 2 * lineSizes[1];
        const uchar *red = planes[2] + row / 2 * lineSizes[2];
        for (int column = 0; column < width; ++column) {
            const int y = 298 * (luma[column] - 16) + 128;
            const int u = blue[column / 2] - 128;
            const int v = red[column / 2] - 128;
            pixels[column] = qRgb(qBound(0, (y + 409 * v) >> 8, 255),
                qBound(0, (y - 100 * u - 208 * v) >> 8, 255), qBound(0, (y + 516 * u) >> 8, 255));
        }
    }
    return image;
}

} // namespace

void RenderBase::setRGBData(const uchar *data, int width, int height)
{
    // The QImage only wraps the caller's bytes, so copy() gives the renderer pixels of its own.
    if (data && width > 0 && height > 0)
        drawImage(QImage(data, width, height, 3 * width, QImage::Format_RGB888).copy());
}

void RenderBase::setYUVData(const QByteArray &data, const int *lineSizes, int width, int height)
{
    // Rounded up, for an odd last row has chroma too: 5 rows need 3.
    const int halfHeight = (height + 1) / 2;
    const qint64 needed = qint64(lineSizes[0]) * height + qint64(lineSizes[1]) * halfHeight
        + qint64(lineSizes[2]) * halfHeight;
    if (width <= 0 || height <= 0 || lineSizes[0] < width || lineSizes[1] < (width + 1) / 2
        || lineSizes[2] < (width + 1) / 2 || data.size() < needed)
        return;
    const auto *bytes = reinterpret_cast<const uchar *>(data.constData());
    const uchar *const planes[]
        = {bytes, bytes + lineSizes[0] * height, bytes + lineSizes[0] * height + lineSizes[1] * halfHeight};
    drawImage(fromPlanes(planes, lineSizes, width, height));
}

void RenderBase::setYUVData(uchar *const *planes, int width, int height)
{
    if (!planes || width <= 0 || height <= 0)
        return;
    const uchar *const bytes[] = {planes[0], planes[1], planes[2]};
    const int lineSizes[] = {width, (width + 1) / 2, (width + 1) / 2};
    drawImage(fromPlanes(bytes, lineSizes, width, height));
}
