#pragma once

#include <QCache>
#include <QImage>
#include <QPair>
#include <QRect>
#include <QTransform>

#include <vector>

class BoardDocument;
class QPainter;
struct BoardItem;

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
        QPoint corner; // on the board, in device pixels
        QImage image; // null: nothing there
        QRect stale; // in pixels of the tile
    };
    using Items = std::vector<const BoardItem *>;

    Tile *tile(int column, int row);
    void refresh(std::vector<Tile *> tiles) const;
    void refresh(Tile &tile, const Items &nearby) const;
    Items itemsIn(const QRect &area) const;

    const BoardDocument *m_document = nullptr;
    QTransform m_scale;
    QCache<QPair<int, int>, Tile> m_tiles; // by column and row
};
