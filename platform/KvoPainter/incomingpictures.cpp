/*
 * Has pictures made on other threads and hands them on one by one. add() starts the work and keeps
 * an entry for each; the end of the work leads through take() to place(), which emits arrived() or
 * refused(). Whoever removes an entry first, be it the watcher, finish() or drop(), settles that
 * picture, and later calls find nothing. Once no entry is left, those who wait are told.
 */
#include "incomingpictures.h"

#include <QFutureWatcher>
#include <QtConcurrent>
#include <QtMath>

#include <algorithm>
#include <utility>

namespace {

// Cells of the shape of the area.
QRectF cell(const QRectF &area, int number, int count)
{
    // Five pictures get 3 columns and 2 rows; number 4 lands in the second column of the second
    // row.
    const int columns = qCeil(qSqrt(count));
    const int rows = (count + columns - 1) / columns;
    const QSizeF size(area.width() / columns, area.height() / rows);
    const QPointF corner(number % columns * size.width(), number / columns * size.height());
    const double gap = count > 1 ? 5 : 0;
    return QRectF(area.topLeft() + corner, size).adjusted(gap, gap, -gap, -gap);
}

} // namespace

// Needs an id for each source, in the same order.
void IncomingPictures::add(
    const QVector<Source> &sources, const QVector<BoardId> &ids, const QRectF &area, double scale)
{
    for (int i = 0; i < sources.size(); ++i) {
        auto *watcher = new QFutureWatcher<BoardPicturePointer>(this);
        connect(watcher, &QFutureWatcherBase::finished, this, [this, watcher, id = ids.at(i)] {
            watcher->deleteLater();
            take(id);
        });
        const QFuture<BoardPicturePointer> picture = QtConcurrent::run(sources.at(i));
        m_pictures.push_back({ids.at(i), cell(area, i, sources.size()), scale, picture});
        // Last, so that the connection and the entry that take() looks for are there before the
        // end can be reported.
        watcher->setFuture(picture);
    }
}

void IncomingPictures::finish()
{
    while (!m_pictures.empty())
        take(m_pictures.front().id);
}

void IncomingPictures::drop()
{
    // Work that has begun goes on, but its result is ignored.
    m_pictures.clear();
    tellWhenAllCame();
}

void IncomingPictures::whenAllCame(const std::function<void()> &then)
{
    m_awaitAll.push_back(then);
    tellWhenAllCame();
}

void IncomingPictures::take(const BoardId &id)
{
    const auto found = std::find_if(
        m_pictures.begin(), m_pictures.end(), [&id](const Incoming &incoming) { return incoming.id == id; });
    if (found == m_pictures.end())
        return; // finish() was faster, or it was dropped
    const Incoming incoming = *found;
    // Removed before the signals go out, so that a slot already sees this picture as settled.
    m_pictures.erase(found);
    place(incoming);
    tellWhenAllCame();
}

void IncomingPictures::tellWhenAllCame()
{
    if (!m_pictures.empty())
        return;
    // The list is emptied first, so each function runs once and may itself call whenAllCame().
    for (const auto &then : std::exchange(m_awaitAll, {}))
        then();
}

void IncomingPictures::place(const Incoming &incoming)
{
    const BoardPicturePointer picture = incoming.picture.result();
    if (!picture) {
        emit refused();
        return;
    }

    // At scale 2, a picture of 800 x 600 takes 400 x 300; in a place of 200 x 200 it shrinks to
    // 200 x 150.
    QSizeF size = QSizeF(picture->size()) / incoming.scale;
    if (size.width() > incoming.place.width() || size.height() > incoming.place.height())
        size.scale(incoming.place.size(), Qt::KeepAspectRatio);
    QRectF place(QPointF(), size);
    place.moveCenter(incoming.place.center());
    emit arrived(
        PlacePicture{incoming.id, toBoard(place.topLeft()), toBoard(place.bottomRight()), 0, picture});
}
