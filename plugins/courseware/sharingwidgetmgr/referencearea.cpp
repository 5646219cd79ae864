/*
 * Scales between local pixels and reference units by the classroom's width, measuring y from the
 * classroom's top. A scale of 0 or less passes values through, which also avoids dividing by zero.
 */
#include "referencearea.h"

namespace {

constexpr double ReferenceWidth = 1280.0;

} // namespace

// m_scale has to stay declared before m_referenceTop, which divides by it. A classroom 640 wide at
// top 50 has scale 0.5 and reference top 100 with seats, 50 without.
ReferenceArea::ReferenceArea(const QRect &classroom, bool seatAreaVisible)
    : m_scale(classroom.width() / ReferenceWidth)
    , m_top(classroom.top())
    , m_referenceTop(seatAreaVisible && m_scale > 0 ? static_cast<int>(m_top / m_scale) : m_top)
{ }

QPoint ReferenceArea::toReference(const QPoint &local) const
{
    if (m_scale <= 0)
        return local;
    return {qRound(local.x() / m_scale), qRound((local.y() - m_top) / m_scale + m_referenceTop)};
}

QRect ReferenceArea::toReference(const QRect &local) const
{
    if (m_scale <= 0)
        return local;
    return {toReference(local.topLeft()),
        QSize(qRound(local.width() / m_scale), qRound(local.height() / m_scale))};
}

QPoint ReferenceArea::toLocal(const QPoint &reference) const
{
    if (m_scale <= 0)
        return reference;
    return {qRound(reference.x() * m_scale), qRound((reference.y() - m_referenceTop) * m_scale + m_top)};
}

QRect ReferenceArea::toLocal(const QRect &reference) const
{
    if (m_scale <= 0)
        return reference;
    return {toLocal(reference.topLeft()),
        QSize(qRound(reference.width() * m_scale), qRound(reference.height() * m_scale))};
}
