#pragma once

#include <QCache>
#include <QImage>
#include <QPair>
#include <QRect>
#include <QTransform>

class BoardDocument;
class QPainter;

// The board as it was painted last, in tiles of device pixels. Only what changed is painted anew. Keeps a few
// screens' worth, however tall the board is.
class TileCache final
{
public:
    void setDocument(const BoardDocument *document);
    void setScale(double x, double y); // device pixels in a logical unit
    void invalidate(const QRectF &area); // in logical units

    // Both in device pixels of the whole board; visible is what a screen can show at most.
    void paint(QPainter &painter, const QRect &area, const QSize &visible);

    int bytes() const { return m_tiles.totalCost(); }

private:
    struct Tile
    {
        QImage image; // null: nothing there
        QRect stale; // in pixels of the tile
    };
    using Place = QPair<int, int>; // column and row

    void refresh(Tile &tile, const Place &place) const;

    const BoardDocument *m_document = nullptr;
    QTransform m_scale;
    QCache<Place, Tile> m_tiles;
};
