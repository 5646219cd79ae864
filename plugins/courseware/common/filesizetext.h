/*
 * Turns a byte count into text in steps of 1024, so that 1536 is divided by 1 << 10 and reads 1.50
 * KB.
 */
#pragma once

#include <QLocale>

// "512 Byte", "1.50 KB" …, in the user's way of writing numbers.
inline QString fileSizeText(qint64 bytes)
{
    const QLocale locale;
    const auto text = [&](int shift, const char *unit) {
        return locale.toString(double(bytes) / (qint64(1) << shift), 'f', 2) + unit;
    };
    if (bytes < 1 << 10)
        return locale.toString(bytes) + " Byte";
    if (bytes < 1 << 20)
        return text(10, " KB");
    return bytes < 1 << 30 ? text(20, " MB") : text(30, " GB");
}
