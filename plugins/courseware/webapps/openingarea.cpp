/*
 * Reads window sizes from a text and moves a window sideways until it fits the width of the
 * classroom.
 */
#include "openingarea.h"

#include <QStringList>

namespace {

constexpr double LargestSide = 1280; // the width of every classroom

int side(const QString &text)
{
    return int(qBound(0.0, text.toDouble(), LargestSide)); // 0 for what is no number
}

} // namespace

QVector<QSize> splitSize(const QString &list)
{
    QVector<QSize> sizes;
    for (const QString &entry : list.split(QLatin1Char(','))) {
        const QStringList sides = entry.split(QLatin1Char('x'));
        // "2000x600,400" gives just 1280x600: the first side is cut, the second entry has only
        // one.
        const QSize size = sides.size() == 2 ? QSize(side(sides[0]), side(sides[1])) : QSize();
        if (!size.isEmpty())
            sizes.append(size);
    }
    return sizes;
}

QRect openingArea(QPoint corner, const QSize &size)
{
    corner.setX(qBound(0, corner.x(), qMax(0, int(LargestSide) - size.width())));
    return {corner, size};
}
