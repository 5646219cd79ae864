#pragma once

#include "boardpicture.h"

#include <QObject>
#include <QVector>

#include <set>

class BoardDocument;

// The pictures of a board as its view paints them: decoded at that size, away from the GUI thread. The
// nearest come first, and those around them follow as long as there is room.
class ShownPictures final : public QObject
{
    Q_OBJECT

public:
    const DecodedPictures &decoded() const { return m_decoded; }

    // The area is in logical units, scale the device pixels in one.
    void show(const BoardDocument &document, const QRectF &area, double scale);

signals:
    void arrived(const BoardPicturePointer &picture);

private:
    struct Wanted
    {
        BoardPicturePointer picture;
        QSize size;
        double distance;
    };

    static QVector<Wanted> wanted(const BoardDocument &document, const QRectF &area, double scale);
    void decodeNext();
    void decode(const Wanted &next);

    QVector<Wanted> m_wanted; // the nearest first
    DecodedPictures m_decoded;
    std::set<BoardPicturePointer> m_running;
};
