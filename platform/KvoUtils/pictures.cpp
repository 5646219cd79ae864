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

QImage read(QIODevice *file, bool upright)
{
    QImageReader reader(file);
    if (reader.format().startsWith("svg"))
        return QImage(); // may show any picture of this computer to the class
    reader.setAutoTransform(upright);
    const QSize size = reader.size();
    const double pixels = double(size.width()) * size.height();
    if (size.isEmpty() || pixels > (scalesWhileDecoding(reader) ? 4 : 2) * MostPixels)
        return QImage();

    const double scale = qMin(qSqrt(MostPixels / pixels), LongestSide / qMax(size.width(), size.height()));
    if (scale < 1.0)
        reader.setScaledSize((QSizeF(size) * scale).toSize().expandedTo({1, 1}));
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
