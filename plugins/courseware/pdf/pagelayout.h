#pragma once

#include <QPair>
#include <QRectF>
#include <QVector>

// The pages of a document one under another, without gaps, all at one width. Page sizes are in the document's
// own units, everything else in pixels of the view.
class PageLayout final
{
public:
    struct Range // pages that meet an area; first is -1 when the area is empty
    {
        int first = 0;
        int last = -1;

        bool contains(int page) const { return first <= page && page <= last; }
        bool isNear(int page) const { return first - 1 <= page && page <= last + 1; }
    };

    void setPageSizes(const QVector<QSizeF> &sizes); // none becomes A4
    void setWidth(double width);

    int pageCount() const { return m_sizes.size(); }
    bool contains(int page) const { return page >= 0 && page < m_sizes.size(); }
    const QVector<QSizeF> &pageSizes() const { return m_sizes; }
    bool isUniform() const; // all sizes within one unit of the first one's

    double width() const { return m_width; }
    QSizeF size() const { return {m_width, m_tops.isEmpty() ? 0.0 : m_tops.last()}; }
    QRectF pageRect(int page) const; // null for a page that doesn't exist
    double scale(int page) const { return m_width / m_sizes.at(page).width(); }
    Range pagesIn(const QRectF &area) const;

    // The page at a scroll position, and the whole units from that page's top edge down to the position.
    QPair<int, int> placeAt(int position) const;

private:
    void layOut();

    QVector<QSizeF> m_sizes;
    QVector<double> m_tops; // one more than pages: the last one is the bottom of all
    double m_width = 0.0;
};
