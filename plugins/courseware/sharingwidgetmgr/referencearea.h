#pragma once

#include <QRect>

// The classroom area of this member in the space that all members share: every classroom is 1280 units wide
// there.
class ReferenceArea final
{
public:
    // classroom: pixels of its parent. Null before the first size notice: then everything passes unchanged.
    ReferenceArea(const QRect &classroom, bool seatAreaVisible);

    double scale() const { return m_scale; } // pixels a unit; 0 without a size

    QPoint toReference(const QPoint &local) const;
    QRect toReference(const QRect &local) const;
    QPoint toLocal(const QPoint &reference) const;
    QRect toLocal(const QRect &reference) const;

private:
    double m_scale;
    int m_top; // pixels
    int m_referenceTop;
};
