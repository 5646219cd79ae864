/*
 * Picks one of four greys by level, clamped to 0 to 3, and writes colours as #AARRGGBB.
 */
#include "kvocolor.h"

#include <QtGlobal>

QColor KvoColor::textColor(int level)
{
    constexpr QRgb levels[] = {0xFFF5F5F5, 0xFFE2E2E2, 0xFFC8C8C8, 0xFF979797};
    return QColor(levels[qBound(0, level, 3)]);
}

QString KvoColor::toString(const QColor &color)
{
    return color.name(QColor::HexArgb);
}
