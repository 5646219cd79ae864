/*
 * Decodes pictures with a bound on memory: sizeToShow() judges the size from the header, and
 * read() then decodes at that size or a smaller one. The public functions wrap bytes or a file as
 * a device for these two. Sizes inside are as stored, before any rotation; asHeld() converts
 * between that and the upright view.
 */
#include "kvoutils.h"

#include <QBuffer>
#include <QFile>
#include <QImageReader>
#include <QtMath>

namespace {

constexpr double MostPixels = 1 << 25; // 128 MB
constexpr double LongestSide = 16384; // painters lose their way in longer ones

// Whether the decoder never holds the whole picture when a smaller one is wanted.
bool scalesWhileDecoding(const QImageReader &reader)
{
    const QByteArray format = reader.format();
    if (format != "png")
        return format == "jpeg";
    return QImage::toPixelFormat(reader.imageFormat()).bitsPerPixel() == 32;
}

// Empty for what can't be shown or must not be.
QSize sizeToShow(const QImageReader &reader)
{
    if (reader.format().startsWith("svg"))
        return {0, 0}; // may show any picture of this computer to the class
    const QSize size = reader.size();
    const double pixels = double(size.width()) * size.height();
    // The limit is 134,217,728 pixels for decoders that scale on the way and 67,108,864 for
    // others.
    if (size.isEmpty() || pixels > (scalesWhileDecoding(reader) ? 4 : 2) * MostPixels)
        return {0, 0};

    // The stricter limit wins. 40000 x 1000 would need 0.92 for its pixels but 0.41 for its long
    // side, and becomes 16384 x 410. expandedTo keeps a very thin picture from rounding to a side
    // of 0.
    const double scale = qMin(qSqrt(MostPixels / pixels), LongestSide / qMax(size.width(), size.height()));
    return scale < 1.0 ? (QSizeF(size) * scale).toSize().expandedTo({1, 1}) : size;
}

QSize asHeld(const QImageReader &reader, const QSize &size)
{
    // Swapping the sides is its own inverse, so this serves both directions.
    return reader.transformation() & QImageIOHandler::TransformationRotate90 ? size.transposed() : size;
}

QImage read(QIODevice *file, bool upright, const QSize &most = {})
{
    QImageReader reader(file);
    QSize size = sizeToShow(reader);
    if (size.isEmpty())
        return QImage();
    // The wanted size is upright, the decoder's is not: 750 x 1000 for a picture stored as 4000 x
    // 3000 with a quarter turn becomes 1000 x 750. Each side is bounded by itself, so the caller
    // has to keep the proportions.
    if (!most.isEmpty())
        size = size.boundedTo(asHeld(reader, most));
    if (size != reader.size())
        reader.setScaledSize(size);
    reader.setAutoTransform(upright);
    return reader.read();
}

} // namespace

QImage KvoUtils::imageFromData(const QByteArray &data, bool upright)
{
    QBuffer buffer;
    buffer.setData(data);
    buffer.open(QIODevice::ReadOnly);
    return read(&buffer, upright);
}

QSize KvoUtils::imageSize(const QByteArray &data)
{
    QBuffer buffer;
    buffer.setData(data);
    buffer.open(QIODevice::ReadOnly);
    const QImageReader reader(&buffer);
    return asHeld(reader, sizeToShow(reader));
}

QImage KvoUtils::scaledImageFromData(const QByteArray &data, const QSize &size)
{
    QBuffer buffer;
    buffer.setData(data);
    buffer.open(QIODevice::ReadOnly);
    return read(&buffer, true, size);
}

QPixmap KvoUtils::loadFromData(const QByteArray &data, bool upright)
{
    return QPixmap::fromImage(imageFromData(data, upright));
}

QImage KvoUtils::imageFromPath(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? read(&file, true) : QImage();
}

QPixmap KvoUtils::loadFromPath(const QString &path)
{
    return QPixmap::fromImage(imageFromPath(path));
}
