/*
 * Encodes the text with libqrencode, paints one pixel per module into a small image and enlarges
 * that into a PNG in memory.
 */
#include "kvoutils.h"

#include <QBuffer>
#include <QColor>

#include <qrencode.h>

#include <memory>

namespace {

constexpr int PixelsPerModule = 8;

struct CodeFree
{
    void operator()(QRcode *code) const { QRcode_free(code); }
};

} // namespace

QByteArray KvoUtils::genQrCode(
    const QString &text, int border, const QColor &modules, const QString &background)
{
    const QByteArray data = text.toUtf8();
    // The lowest level of correction has the fewest, thus the largest, modules: a screen has no scratches.
    const std::unique_ptr<QRcode, CodeFree> code(
        QRcode_encodeData(data.size(), reinterpret_cast<const uchar *>(data.constData()), 0, QR_ECLEVEL_L));
    // Null for an empty text or one beyond a QR code's capacity.
    if (!code)
        return {};

    // The border counts on both sides: 21 modules with a border of 2 give 25, and a picture of 200
    // pixels.
    const int side = code->width + 2 * border;
    QImage image(side, side, QImage::Format_RGB32);
    image.fill(QColor(background));
    for (int row = 0; row < code->width; ++row) {
        for (int column = 0; column < code->width; ++column) {
            // Only the lowest bit tells dark from light; the others describe the module's role.
            if (code->data[row * code->width + column] & 1)
                image.setPixelColor(border + column, border + row, modules);
        }
    }

    QByteArray file;
    QBuffer buffer(&file);
    buffer.open(QIODevice::WriteOnly);
    // A whole factor without smoothing keeps the edges sharp.
    image.scaled(side * PixelsPerModule, side * PixelsPerModule).save(&buffer, "PNG");
    return file;
}
