#pragma once

#include <QRect>
#include <QString>
#include <QVector>

// "800x600,400x300": the sizes in it that make sense, in reference units.
QVector<QSize> splitSize(const QString &list);

// Where a window of that size opens that was to begin at that corner: its buttons lie in the classroom. All
// in reference units.
QRect openingArea(QPoint corner, const QSize &size);
