/*
 * Keeps the pictures around the visible area decoded, with worker threads for the decoding. Each
 * call of show makes a new list in m_wanted, drops what is no longer on it and has decodeNext
 * start the first jobs. A finished job stores its picture, emits arrived and calls decodeNext
 * again, until the list is done. The workers get copies of what they need, and the members change
 * only in the thread of this object, so there is no lock.
 */
#include "shownpictures.h"

#include "boarddocument.h"
#include "boardpainting.h"

#include <QFutureWatcher>
#include <QtConcurrent>
#include <QThreadPool>

#include <algorithm>

namespace {

constexpr qint64 MostBytes = 256 << 20;
constexpr size_t MostAtOnce = 3;

// One for all boards, beside the threads that paint.
QThreadPool *decoders()
{
    static QThreadPool threads;
    threads.setMaxThreadCount(int(MostAtOnce));
    return &threads;
}

} // namespace

void ShownPictures::show(const BoardDocument &document, const QRectF &area, double scale)
{
    // With pictures still decoded it goes on, so that they are dropped once the document has none.
    if (document.pictures().empty() && m_decoded.empty())
        return;

    m_wanted = wanted(document, area, scale);
    const auto isWanted = [this](const BoardPicturePointer &picture) {
        return std::any_of(m_wanted.begin(), m_wanted.end(),
            [&](const Wanted &wanted) { return wanted.picture == picture; });
    };
    // A picture of the wrong size stays, and can be painted until the new one arrives.
    for (auto entry = m_decoded.begin(); entry != m_decoded.end();)
        entry = isWanted(entry->first) ? std::next(entry) : m_decoded.erase(entry);
    decodeNext();
}

QVector<ShownPictures::Wanted> ShownPictures::wanted(
    const BoardDocument &document, const QRectF &area, double scale)
{
    QVector<Wanted> all;
    for (const BoardId &id : document.pictures()) {
        const BoardItem &item = *document.item(id);
        const double distance = qAbs(item.bounds.center().y() - area.center().y());
        const QSize size = pixelSize(item.bounds, scale);
        const auto same = std::find_if(
            all.begin(), all.end(), [&item](const Wanted &other) { return other.picture == item.picture; });
        if (same == all.end()) {
            all.append({item.picture, size, distance});
        } else { // it shows at two places
            // One decoding serves all places, so it takes the largest size and the nearest
            // distance.
            same->size = same->size.expandedTo(size);
            same->distance = qMin(same->distance, distance);
        }
    }
    std::sort(
        all.begin(), all.end(), [](const Wanted &a, const Wanted &b) { return a.distance < b.distance; });

    qint64 bytes = 0;
    const auto isTooMuch = [&bytes](const Wanted &wanted) {
        // Four bytes for a pixel: 4000 x 3000 takes 48 million, so five such pictures fit into 256
        // MiB and the list ends before the sixth, even if smaller ones follow.
        bytes += 4 * qint64(wanted.size.width()) * wanted.size.height();
        return bytes > MostBytes;
    };
    all.erase(std::find_if(all.begin(), all.end(), isTooMuch), all.end());
    return all;
}

void ShownPictures::decodeNext()
{
    for (const Wanted &next : qAsConst(m_wanted)) {
        if (m_running.size() == MostAtOnce)
            return;
        const auto found = m_decoded.find(next.picture);
        // A null image is a failed decoding and counts as there, or it would be tried again
        // without end. Sizes are compared within that of the picture itself.
        const bool isThere = found != m_decoded.end()
            && (found->second.isNull() || found->second.size() == next.size.boundedTo(next.picture->size()));
        // One that runs for an outdated size isn't started twice; when it ends, this check finds
        // the wrong size and starts it anew.
        if (!isThere && !m_running.count(next.picture))
            decode(next);
    }
}

void ShownPictures::decode(const Wanted &next)
{
    m_running.insert(next.picture);
    auto *watcher = new QFutureWatcher<QImage>(this);
    connect(watcher, &QFutureWatcherBase::finished, this, [this, watcher, picture = next.picture] {
        watcher->deleteLater();
        // Makes room for the next job before decodeNext counts them.
        m_running.erase(picture);
        m_decoded[picture] = watcher->result();
        emit arrived(picture);
        decodeNext();
    });
    watcher->setFuture(QtConcurrent::run(
        decoders(), [picture = next.picture, size = next.size] { return picture->decoded(size); }));
}
