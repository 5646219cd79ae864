#include "tilecache.h"

#include "boarddocument.h"
#include "boardpainting.h"

#include <QPainter>
#include <QtConcurrent>

#include <algorithm>

namespace {

constexpr int TileSize = 256;
constexpr int TileBytes = TileSize * TileSize * 4;
constexpr QRect WholeTile(0, 0, TileSize, TileSize);

} // namespace

void TileCache::setDocument(const BoardDocument *document)
{
    m_document = document;
    m_tiles.clear();
}

void TileCache::setScale(double x, double y)
{
    const QTransform scale = QTransform::fromScale(x, y);
    if (scale == m_scale)
        return;
    m_scale = scale;
    m_tiles.clear();
}

void TileCache::invalidate(const QRectF &area)
{
    const QRect pixels = m_scale.mapRect(area).toAlignedRect();
    for (const auto &place : m_tiles.keys()) {
        Tile *tile = m_tiles.object(place);
        tile->stale |= pixels.translated(-tile->corner) & WholeTile;
    }
}

void TileCache::paint(QPainter &painter, const QRect &area, const QSize &visible)
{
    // What a screen touches and some rows more, so that scrolling to and fro paints nothing anew.
    const QSize most = visible.expandedTo(area.size());
    m_tiles.setMaxCost((most.width() / TileSize + 2) * (most.height() / TileSize + 6) * TileBytes);

    std::vector<Tile *> tiles;
    for (int row = area.top() / TileSize; row <= area.bottom() / TileSize; ++row) {
        for (int column = area.left() / TileSize; column <= area.right() / TileSize; ++column)
            tiles.push_back(tile(column, row));
    }
    refresh(tiles);
    for (const Tile *tile : tiles) {
        if (!tile->image.isNull())
            painter.drawImage(tile->corner, tile->image);
    }
}

TileCache::Tile *TileCache::tile(int column, int row)
{
    Tile *tile = m_tiles.object({column, row});
    if (!tile) {
        tile = new Tile{QPoint(column, row) * TileSize, {}, WholeTile};
        m_tiles.insert({column, row}, tile, TileBytes);
    }
    return tile;
}

// A screen full of handwriting takes longer than a frame: each tile is painted on a thread of its own.
void TileCache::refresh(std::vector<Tile *> tiles) const
{
    tiles.erase(std::remove_if(tiles.begin(), tiles.end(), [](Tile *tile) { return tile->stale.isEmpty(); }),
        tiles.end());
    if (tiles.empty())
        return;

    QRect area;
    for (const Tile *tile : tiles)
        area |= tile->stale.translated(tile->corner);
    const Items items = itemsIn(area);
    QtConcurrent::blockingMap(tiles, [&](Tile *tile) { refresh(*tile, items); });
}

TileCache::Items TileCache::itemsIn(const QRect &area) const
{
    const QRectF logical = m_scale.inverted().mapRect(QRectF(area));
    Items items;
    for (const auto &[id, item] : m_document->items()) {
        if (!item.hidden && item.bounds.intersects(logical))
            items.push_back(&item);
    }
    return items;
}

void TileCache::refresh(Tile &tile, const Items &nearby) const
{
    QRect stale = std::exchange(tile.stale, QRect());
    const QRectF area = m_scale.inverted().mapRect(QRectF(stale.translated(tile.corner)));
    Items items;
    std::copy_if(nearby.begin(), nearby.end(), std::back_inserter(items),
        [&area](const BoardItem *item) { return item->bounds.intersects(area); });
    if (items.empty() && tile.image.isNull())
        return;

    if (tile.image.isNull()) {
        tile.image = QImage(TileSize, TileSize, QImage::Format_ARGB32_Premultiplied);
        stale = WholeTile;
    }
    QPainter painter(&tile.image);
    painter.setClipRect(stale);
    painter.setCompositionMode(QPainter::CompositionMode_Clear);
    painter.fillRect(stale, Qt::transparent);
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    painter.setRenderHints(
        QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    painter.setTransform(m_scale * QTransform::fromTranslate(-tile.corner.x(), -tile.corner.y()));
    for (const BoardItem *item : items)
        paintItem(painter, *item, area);
}
