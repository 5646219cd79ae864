/*
 * Computes where each page lies when all are stacked at one width, and answers questions about
 * positions from that. layOut() fills m_tops anew whenever the sizes or the width change, and the
 * lookups only read it.
 */
#include "pagelayout.h"

#include <QtMath>

#include <algorithm>

void PageLayout::setPageSizes(const QVector<QSizeF> &sizes)
{
    m_sizes = sizes;
    for (QSizeF &size : m_sizes) {
        // layOut() and scale() divide by the page's width, so it must not be 0.
        if (size.isEmpty())
            size = QSizeF(595, 842);
    }
    layOut();
}

void PageLayout::setWidth(double width)
{
    m_width = width;
    layOut();
}

bool PageLayout::isUniform() const
{
    return std::all_of(m_sizes.begin(), m_sizes.end(), [this](const QSizeF &size) {
        // first() is reached only when there is a page; without pages the answer is true.
        const QSizeF difference = size - m_sizes.first();
        return qAbs(difference.width()) <= 1.0 && qAbs(difference.height()) <= 1.0;
    });
}

QRectF PageLayout::pageRect(int page) const
{
    if (!contains(page))
        return QRectF();
    return QRectF(0, m_tops.at(page), m_width, m_tops.at(page + 1) - m_tops.at(page));
}

PageLayout::Range PageLayout::pagesIn(const QRectF &area) const
{
    // Neither contains() nor isNear() holds for a page in this range, whereas {0, -1} would make
    // page 0 near.
    if (area.isEmpty())
        return {-1, -2};

    const auto bottoms = m_tops.begin() + (m_tops.isEmpty() ? 0 : 1);
    Range range;
    // The first page whose bottom lies below the area's top. With tops 0, 100, 200, 300 and an
    // area from 100 to 250 that is page 1, as page 0 only touches it; the loop then adds page 2.
    range.first = int(std::upper_bound(bottoms, m_tops.end(), area.top()) - bottoms);
    range.last = qMin(range.first, pageCount() - 1);
    while (range.last + 1 < pageCount() && m_tops.at(range.last + 1) < area.bottom())
        ++range.last;
    return range;
}

QPair<int, int> PageLayout::placeAt(int position) const
{
    if (m_sizes.isEmpty() || m_width <= 0)
        return {0, 0};

    // A view that is scrolled to the top of a page stands on a whole pixel, perhaps a little above that edge.
    int page = 0;
    // A page that starts at 100.4 counts from position 100 on. The distance is then slightly
    // negative, and the result is kept at 0 or more.
    while (page < pageCount() - 1 && position >= qRound(m_tops.at(page + 1)))
        ++page;
    return {page, qMax(0, qCeil((position - m_tops.at(page)) / scale(page)))};
}

void PageLayout::layOut()
{
    m_tops.clear();
    if (m_sizes.isEmpty())
        return;

    m_tops.reserve(m_sizes.size() + 1);
    m_tops.append(0.0);
    // Each bottom is the next page's top: at width 1190 a page of 595x842 adds 1684.
    for (const QSizeF &size : qAsConst(m_sizes))
        m_tops.append(m_tops.last() + m_width * size.height() / size.width());
}
