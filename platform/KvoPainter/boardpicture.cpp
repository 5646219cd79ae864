/*
 * Wraps the bytes of an image file as a shared, constant picture. Whatever the source, a picture
 * is made by fromBytes, which reads its size and refuses bytes without one. Images in memory are
 * first encoded, as JPEG or PNG, and reduced goes the same way: decode smaller, encode, wrap
 * again.
 */
#include "boardpicture.h"

#include "checksum.h"

#include <KvoUtils/kvoutils.h>

#include <QBuffer>
#include <QFile>
#include <QImageReader>

namespace {

QByteArray encoded(const QImage &image, const char *format, int quality)
{
    QByteArray bytes;
    QBuffer buffer(&bytes);
    return image.save(&buffer, format, quality) ? bytes : QByteArray();
}

QByteArray asPhoto(const QImage &image)
{
    constexpr int Quality = 90;
    return encoded(image, "jpg", Quality);
}

QByteArray asDrawing(const QImage &image)
{
    constexpr int Quality = 70; // of a lossless format: how little time it takes
    return encoded(image, "png", Quality);
}

} // namespace

BoardPicturePointer BoardPicture::fromBytes(const QByteArray &bytes)
{
    const QSize size = KvoUtils::imageSize(bytes);
    if (size.isEmpty())
        return nullptr;
    const std::shared_ptr<BoardPicture> picture(new BoardPicture);
    picture->m_bytes = bytes;
    picture->m_checksum = ::checksum(bytes);
    picture->m_size = size;
    return picture;
}

BoardPicturePointer BoardPicture::fromFile(const QString &path)
{
    // 256 MiB, checked before anything is read into memory.
    constexpr qint64 MostBytes = 256 << 20;
    QFile file(path);
    return file.open(QIODevice::ReadOnly) && file.size() <= MostBytes ? fromBytes(file.readAll()) : nullptr;
}

BoardPicturePointer BoardPicture::fromImage(const QImage &image)
{
    // More than a screen shows comes from a camera: without loss it would take ten times the space.
    constexpr int ScreenPixels = 3840 * 2160;
    // A 4000 x 3000 image without transparency has 12,000,000 pixels against 8,294,400 and becomes
    // a JPEG; one with an alpha channel stays PNG, as JPEG has none.
    const bool isPhoto = !image.hasAlphaChannel() && image.width() * image.height() > ScreenPixels;
    return fromBytes(isPhoto ? asPhoto(image) : asDrawing(image));
}

QImage BoardPicture::decoded(const QSize &size) const
{
    return KvoUtils::scaledImageFromData(m_bytes, size);
}

BoardPicturePointer BoardPicture::reduced(const QSize &size) const
{
    // Both sides must shrink, else there is no reduced picture.
    if (size.width() >= m_size.width() || size.height() >= m_size.height())
        return nullptr;
    QBuffer buffer;
    buffer.setData(m_bytes);
    buffer.open(QIODevice::ReadOnly);
    const bool isPhoto = QImageReader(&buffer).format() == "jpeg";
    const QImage image = decoded(size);
    const BoardPicturePointer smaller = fromBytes(isPhoto ? asPhoto(image) : asDrawing(image));
    // Encoding anew can make a file larger despite fewer pixels; the caller then gets null and
    // keeps the one it has.
    return smaller && smaller->bytes().size() < m_bytes.size() ? smaller : nullptr;
}
