#include "tilecache.h"

#include "boarddocument.h"
#include "boardpainting.h"

#include <QPainter>

namespace {

constexpr int TileSize = 256;
constexpr int TileBytes = TileSize * TileSize * 4;

QPoint corner(const QPair<int, int> &place)
{
    return QPoint(place.first, place.second) * TileSize;
}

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
    for (const Place &place : m_tiles.keys()) {
        const QRect stale = pixels.translated(-corner(place)) & QRect(0, 0, TileSize, TileSize);
        if (!stale.isEmpty())
            m_tiles.object(place)->stale |= stale;
    }
}

void TileCache::paint(QPainter &painter, const QRect &area, const QSize &visible)
{
    // What a screen touches and some rows more, so that scrolling to and fro paints nothing anew.
    m_tiles.setMaxCost((visible.width() / TileSize + 2) * (visible.height() / TileSize + 6) * TileBytes);

    for (int row = area.top() / TileSize; row <= area.bottom() / TileSize; ++row) {
        for (int column = area.left() / TileSize; column <= area.right() / TileSize; ++column) {
            const Place place(column, row);
            Tile *tile = m_tiles.object(place);
            if (!tile) {
                tile = new Tile{{}, QRect(0, 0, TileSize, TileSize)};
                m_tiles.insert(place, tile, TileBytes);
            }
            refresh(*tile, place);
            if (!tile->image.isNull())
                painter.drawImage(corner(place), tile->image);
        }
    }
}

void TileCache::refresh(Tile &tile, const Place &place) const
{
    if (tile.stale.isEmpty())
        return;

    const QRect stale = std::exchange(tile.stale, QRect());
    const QPoint origin = corner(place);
    const QRectF area = m_scale.inverted().mapRect(QRectF(stale.translated(origin)));
    std::vector<const BoardItem *> items;
    for (const auto &[id, item] : m_document->items()) {
        if (!item.hidden && item.bounds.intersects(area))
            items.push_back(&item);
    }
    if (items.empty() && tile.image.isNull())
        return;

    if (tile.image.isNull()) {
        tile.image = QImage(TileSize, TileSize, QImage::Format_ARGB32_Premultiplied);
        tile.image.fill(Qt::transparent);
    }
    QPainter painter(&tile.image);
    painter.setClipRect(stale);
    painter.setCompositionMode(QPainter::CompositionMode_Clear);
    painter.fillRect(stale, Qt::transparent);
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    painter.setRenderHints(
        QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    painter.setTransform(m_scale * QTransform::fromTranslate(-origin.x(), -origin.y()));
    for (const BoardItem *item : items)
        paintItem(painter, *item);
}
