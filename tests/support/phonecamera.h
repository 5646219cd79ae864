#pragma once

#include <QImage>
#include <QWidget>

#include <zbar.h>

// What the QR code says that a widget shows, as a phone's camera would read it. Empty: there is none, or
// several.
inline QString scan(QWidget &widget)
{
    const QImage image = widget.grab().toImage().convertToFormat(QImage::Format_Grayscale8);
    QByteArray pixels;
    for (int row = 0; row < image.height(); ++row)
        pixels.append(reinterpret_cast<const char *>(image.constScanLine(row)), image.width());

    zbar::Image picture(image.width(), image.height(), "Y800", pixels.constData(), pixels.size());
    zbar::ImageScanner scanner;
    scanner.set_config(zbar::ZBAR_NONE, zbar::ZBAR_CFG_ENABLE, 0);
    scanner.set_config(zbar::ZBAR_QRCODE, zbar::ZBAR_CFG_ENABLE, 1);
    if (scanner.scan(picture) != 1)
        return {};
    return QString::fromStdString(picture.symbol_begin()->get_data());
}
