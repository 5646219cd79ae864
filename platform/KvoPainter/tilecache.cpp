/*
 * Keeps a board's picture in square tiles and repaints what is stale in them. paint() fetches the
 * tiles under an area, has refresh() bring them up to date, and draws them, stretched while their
 * scale isn't the one shown. sharpen() builds a second set at the shown scale over several calls
 * and then puts it in place of the first. refresh() paints at once what is quick and leaves the
 * rest to background threads; such an image is taken up when refresh() or sharpen() next comes to
 * its tile. A document must be set before the first paint.
 */
#include "tilecache.h"

#include "boarddocument.h"
#include "boardpainting.h"
#include "parallel.h"

#include <QPainter>

#include <algorithm>

namespace {

constexpr int TileSize = 256;
constexpr int TileBytes = TileSize * TileSize * 4;
constexpr QRect WholeTile(0, 0, TileSize, TileSize);

constexpr double MostAtOnce = 10; // ms of painting for which a window may wait

// Of all boards. Half of the cores stay free for what windows wait for. It ends before the application's
// fonts do.
QThreadPool *backgroundPainters()
{
    static QThreadPool *threads = nullptr;
    if (!threads) {
        threads = new QThreadPool;
        threads->setMaxThreadCount(qMax(1, QThread::idealThreadCount() / 2));
        // When the application ends, clear() drops what has not begun, and deleting the pool waits
        // for what is running.
        qAddPostRoutine([] {
            threads->clear();
            delete std::exchange(threads, nullptr);
        });
    }
    return threads;
}

} // namespace

TileCache::Tile::~Tile()
{
    if (coming)
        coming->cancel();
}

// What has changed since the painting began is still in stale, which stays as it is; refresh()
// paints that over the new image.
void TileCache::Tile::takeUp()
{
    if (!coming || !coming->isFinished())
        return;
    image = coming->result();
    coming.reset();
}

// In bytes, as at() counts them: a screen of 1920 by 1080 gets 9 columns by 10 rows, which is 90
// tiles or 22.5 MiB. There must be room for what one call of in() collects, or the cache would
// delete tiles that are already in the list.
void TileCache::Tiles::makeRoom(const QSize &visible)
{
    // What a screen touches and some rows more, so that scrolling to and fro paints nothing anew.
    byPlace.setMaxCost((visible.width() / TileSize + 2) * (visible.height() / TileSize + 6) * TileBytes);
}

TileCache::Tile *TileCache::Tiles::at(int column, int row)
{
    Tile *tile = byPlace.object({column, row});
    if (!tile) {
        tile = new Tile{QPoint(column, row) * TileSize, {}, WholeTile, nullptr};
        byPlace.insert({column, row}, tile, TileBytes);
    }
    return tile;
}

std::vector<TileCache::Tile *> TileCache::Tiles::in(const QRect &area)
{
    std::vector<Tile *> tiles;
    for (int row = area.top() / TileSize; row <= area.bottom() / TileSize; ++row) {
        for (int column = area.left() / TileSize; column <= area.right() / TileSize; ++column)
            tiles.push_back(at(column, row));
    }
    return tiles;
}

void TileCache::Tiles::invalidate(const QRectF &area)
{
    const QRect pixels = scale.mapRect(area).toAlignedRect();
    for (const auto &place : byPlace.keys()) {
        Tile *tile = byPlace.object(place);
        // Pixels 250 to 269 make 250 to 255 stale in one tile and 0 to 13 in the next. The union
        // is a single rectangle, so it also takes in what lies between two changes.
        tile->stale |= pixels.translated(-tile->corner) & WholeTile;
    }
}

TileCache::TileCache(const DecodedPictures &pictures)
    : m_pictures(pictures)
    , m_tiles(std::make_unique<Tiles>())
{ }

void TileCache::setDocument(const BoardDocument *document)
{
    m_document = document;
    beginAnew();
}

void TileCache::beginAnew()
{
    m_tiles->byPlace.clear();
    m_tiles->scale = m_scale;
    m_sharper.reset();
}

bool TileCache::setScale(double x, double y)
{
    const QTransform scale = QTransform::fromScale(x, y);
    if (scale == m_scale)
        return false;
    m_scale = scale;
    m_sharper.reset();

    // Measured against the scale of the tiles, not the one shown last, so that small steps add up:
    // tiles of scale 1 are stretched at 1.5 and dropped at 2.5.
    const double stretch = x / m_tiles->scale.m11();
    if (m_tiles->byPlace.isEmpty() || stretch < 0.5 || stretch > 2)
        beginAnew();
    return true;
}

void TileCache::invalidate(const QRectF &area)
{
    m_tiles->invalidate(area);
    if (m_sharper)
        m_sharper->invalidate(area);
}

void TileCache::paint(QPainter &painter, const QRect &area, const QSize &visible)
{
    std::vector<Tile *> tiles = tilesFor(area, visible);
    const bool isWhole = area.width() >= visible.width() && area.height() >= visible.height();
    const auto isNew = [](const Tile *tile) { return tile->image.isNull() && tile->stale == WholeTile; };
    if (isWhole && m_tiles->scale != m_scale && std::all_of(tiles.begin(), tiles.end(), isNew)) {
        beginAnew(); // there is nothing to stretch
        // beginAnew() has deleted the tiles that the list pointed to.
        tiles = tilesFor(area, visible);
    }

    refresh(m_tiles->scale, tiles);
    // From tile pixels back to logical units, then to pixels as shown: tiles of scale 1 on a board
    // at 1.5 are drawn 1.5 times as large.
    painter.setTransform(m_tiles->scale.inverted() * m_scale, true);
    for (const Tile *tile : tiles) {
        if (!tile->image.isNull())
            painter.drawImage(tile->corner, tile->image);
    }
}

std::vector<TileCache::Tile *> TileCache::tilesFor(const QRect &area, const QSize &visible)
{
    const QTransform toTiles = m_scale.inverted() * m_tiles->scale;
    const QRect inTiles = toTiles.mapRect(QRectF(area)).toAlignedRect();
    m_tiles->makeRoom(toTiles.mapRect(QRect(QPoint(), visible)).size().expandedTo(inTiles.size()));
    return m_tiles->in(inTiles);
}

bool TileCache::sharpen(const QRect &area)
{
    if (m_tiles->scale == m_scale)
        return true;
    if (!m_sharper) {
        m_sharper = std::make_unique<Tiles>();
        m_sharper->scale = m_scale;
    }
    m_sharper->makeRoom(area.size());

    // As many at once as there are threads for them on most computers.
    constexpr int Step = 4;
    std::vector<Tile *> stale;
    bool isComplete = true;
    for (Tile *tile : m_sharper->in(area)) {
        tile->takeUp();
        isComplete &= tile->stale.isEmpty() && !tile->coming;
        // Twenty stale tiles that are quick to paint take five calls, and a sixth finds them
        // complete.
        if (!tile->stale.isEmpty() && stale.size() < Step)
            stale.push_back(tile);
    }
    if (isComplete) {
        m_tiles = std::move(m_sharper);
        return true;
    }
    refresh(m_scale, stale);
    return false;
}

void TileCache::refresh(const QTransform &scale, std::vector<Tile *> tiles)
{
    for (Tile *tile : tiles)
        tile->takeUp();
    // A tile with a painting under way must not be painted here: the older result would later
    // replace the newer image.
    const auto mustWait = [](const Tile *tile) { return tile->stale.isEmpty() || tile->coming; };
    tiles.erase(std::remove_if(tiles.begin(), tiles.end(), mustWait), tiles.end());
    if (tiles.empty())
        return;

    QRect pixels;
    for (const Tile *tile : tiles)
        pixels |= tile->stale.translated(tile->corner);
    const Items items = itemsIn(scale.inverted().mapRect(QRectF(pixels)));
    if (takesLong(scale, tiles, items)) {
        refreshLater(scale, tiles, items);
        return;
    }
    doForAll(tiles, [&](Tile *tile) {
        tile->image = refreshed(scale, tile->corner, std::move(tile->image),
            std::exchange(tile->stale, QRect()), items, m_pictures);
    });
}

bool TileCache::takesLong(const QTransform &scale, const std::vector<Tile *> &tiles, const Items &nearby)
{
    constexpr int Threads = 4; // that most computers have at least
    double all = 0;
    for (const Tile *tile : tiles) {
        const QRectF area = scale.inverted().mapRect(QRectF(tile->stale.translated(tile->corner)));
        double time = 0;
        for (const BoardItem *item : nearby) {
            if (item->bounds.intersects(area))
                time += paintingTime(*item, area, scale.m11());
            // Five tiles of 9 ms come to 45, above the 40 for all together, and go to the
            // background; three of them don't. A single tile above 10 does, too.
            if (time > MostAtOnce || all + time > Threads * MostAtOnce)
                return true;
        }
        all += time;
    }
    return false;
}

// Until then the tiles stay as they are.
void TileCache::refreshLater(const QTransform &scale, const std::vector<Tile *> &tiles, const Items &nearby)
{
    // The board may change meanwhile.
    struct Copy
    {
        std::vector<BoardItem> items;
        DecodedPictures pictures;
    };
    const auto copy = std::make_shared<Copy>();
    copy->pictures = m_pictures;
    for (const BoardItem *item : nearby)
        copy->items.push_back(*item);

    for (Tile *tile : tiles) {
        const QRectF area = scale.inverted().mapRect(QRectF(WholeTile.translated(tile->corner)));
        tile->coming = std::make_unique<QFutureWatcher<QImage>>();
        // Connected before the future is set, so that a quick painting can't finish unheard.
        connect(
            tile->coming.get(), &QFutureWatcherBase::finished, this, [this, area] { emit painted(area); });
        // stale is emptied as the job is made, so changes from here on gather for the next
        // painting.
        tile->coming->setFuture(QtConcurrent::run(backgroundPainters(),
            [=, corner = tile->corner, image = tile->image, stale = std::exchange(tile->stale, QRect())] {
                Items items;
                for (const BoardItem &item : copy->items)
                    items.push_back(&item);
                return refreshed(scale, corner, image, stale, items, copy->pictures);
            }));
    }
}

TileCache::Items TileCache::itemsIn(const QRectF &area) const
{
    Items items;
    for (const auto &[id, item] : m_document->items()) {
        if (!item.hidden && item.bounds.intersects(area))
            items.push_back(&item);
    }
    return items;
}

QImage TileCache::refreshed(const QTransform &scale, const QPoint &corner, QImage image, QRect stale,
    const Items &nearby, const DecodedPictures &pictures)
{
    const QRectF area = scale.inverted().mapRect(QRectF(stale.translated(corner)));
    Items items;
    std::copy_if(nearby.begin(), nearby.end(), std::back_inserter(items),
        [&area](const BoardItem *item) { return item->bounds.intersects(area); });
    // Without an image there is nothing to clear either, so an empty tile stays null and takes no
    // memory for pixels.
    if (items.empty() && image.isNull())
        return image;

    if (image.isNull()) {
        image = QImage(TileSize, TileSize, QImage::Format_ARGB32_Premultiplied);
        // The pixels of a new image are undefined, so all of them must be cleared.
        stale = WholeTile;
    }
    QPainter painter(&image);
    // An item may reach beyond the stale part; painted there a second time, its soft edges would
    // grow heavier.
    painter.setClipRect(stale);
    painter.setCompositionMode(QPainter::CompositionMode_Clear);
    painter.fillRect(stale, Qt::transparent);
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    painter.setRenderHints(
        QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    // At scale 2, the point (300, 200) becomes (600, 400), and on the tile with the corner (512,
    // 256) that is (88, 144).
    painter.setTransform(scale * QTransform::fromTranslate(-corner.x(), -corner.y()));
    for (const BoardItem *item : items)
        paintItem(painter, *item, area, pictures);
    painter.end();
    return image;
}
