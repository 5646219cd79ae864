#pragma once

#include "boardpicture.h"

#include <QCache>
#include <QFutureWatcher>
#include <QImage>
#include <QPair>
#include <QRect>
#include <QTransform>

#include <memory>
#include <vector>

class BoardDocument;
class QPainter;
struct BoardItem;

// The board as it was painted last, in tiles of device pixels. Only what changed is painted anew. Keeps a few
// screens' worth, however tall the board is.
//
// A screen full of words takes longer than a frame. So a board that changes its scale is stretched, until it
// has been painted anew bit by bit. What others draw may take longer still, so that is painted in the
// background.
class TileCache final : public QObject
{
    Q_OBJECT

public:
    explicit TileCache(const DecodedPictures &pictures);

    void setDocument(const BoardDocument *document);
    bool setScale(double x, double y); // device pixels in a logical unit; false: it is that already
    void invalidate(const QRectF &area); // in logical units

    // Both in device pixels of the whole board; visible is what a screen can show at most.
    void paint(QPainter &painter, const QRect &area, const QSize &visible);
    // Goes on with what is to replace the stretched area. True: it is there.
    bool sharpen(const QRect &area);

signals:
    void painted(const QRectF &area); // in the background; in logical units

private:
    struct Tile
    {
        QPoint corner; // on the board, in device pixels
        QImage image; // null: nothing there
        QRect stale; // in pixels of the tile
        std::unique_ptr<QFutureWatcher<QImage>> coming; // null: nothing is being painted in the background

        ~Tile();
        void takeUp();
    };
    struct Tiles
    {
        QTransform scale;
        QCache<QPair<int, int>, Tile> byPlace; // column and row

        void makeRoom(const QSize &visible);
        Tile *at(int column, int row);
        std::vector<Tile *> in(const QRect &area);
        void invalidate(const QRectF &area);
    };
    using Items = std::vector<const BoardItem *>;

    void beginAnew();
    std::vector<Tile *> tilesFor(const QRect &area, const QSize &visible);
    void refresh(const QTransform &scale, std::vector<Tile *> tiles);
    static bool takesLong(const QTransform &scale, const std::vector<Tile *> &tiles, const Items &nearby);
    void refreshLater(const QTransform &scale, const std::vector<Tile *> &tiles, const Items &nearby);
    static QImage refreshed(const QTransform &scale, const QPoint &corner, QImage image, QRect stale,
        const Items &nearby, const DecodedPictures &pictures);
    Items itemsIn(const QRectF &area) const;

    const DecodedPictures &m_pictures;
    const BoardDocument *m_document = nullptr;
    QTransform m_scale; // at which the board is shown
    std::unique_ptr<Tiles> m_tiles; // perhaps of another scale
    std::unique_ptr<Tiles> m_sharper; // null: not begun
};
