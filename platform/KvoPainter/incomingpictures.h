#pragma once

#include "boardedit.h"

#include <QFuture>
#include <QObject>

#include <functional>
#include <list>
#include <vector>

// Pictures on their way to a board: their files are read, checked and made away from the GUI thread. They
// come to the place that was on screen when they were asked for, below what was drawn since.
class IncomingPictures final : public QObject
{
    Q_OBJECT

public:
    using Source = std::function<BoardPicturePointer()>; // runs on another thread; null: none

    // Side by side in the area, as large as they fit. scale: pixels in a logical unit, so that none is
    // enlarged.
    void add(const QVector<Source> &sources, const QVector<BoardId> &ids, const QRectF &area, double scale);

    bool isEmpty() const { return m_pictures.empty(); }
    void finish(); // waits for them
    void drop();
    void whenAllCame(const std::function<void()> &then); // at once when none is on its way

signals:
    void arrived(const PlacePicture &edit);
    void refused(); // it is no picture

private:
    struct Incoming
    {
        BoardId id;
        QRectF place;
        double scale;
        QFuture<BoardPicturePointer> picture;
    };

    void take(const BoardId &id);
    void place(const Incoming &incoming);
    void tellWhenAllCame();

    std::list<Incoming> m_pictures;
    std::vector<std::function<void()>> m_awaitAll;
};
