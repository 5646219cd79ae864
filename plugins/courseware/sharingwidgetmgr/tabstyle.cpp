#include "tabstyle.h"

void TabStyle::drawItemText(QPainter *painter, const QRect &rect, int, const QPalette &palette, bool enabled,
    const QString &text, QPalette::ColorRole textRole) const
{
    QProxyStyle::drawItemText(painter, rect.adjusted(5, 0, 0, -2), Qt::AlignLeft | Qt::AlignVCenter, palette,
        enabled, text, textRole);
}
