#pragma once

#include "boardpicture.h"
#include "boardtoolbase.h"

#include <QPoint>
#include <QRectF>
#include <QString>
#include <QVector>

#include <algorithm>
#include <limits>
#include <tuple>

// Coordinates are whole numbers, this many to a logical unit, so that all members hold exactly the same ones.
constexpr int BoardPrecision = 64;

inline QPointF fromBoard(const QPoint &point)
{
    return QPointF(point) / BoardPrecision;
}

inline QPoint toBoard(const QPointF &point)
{
    return (point * BoardPrecision).toPoint();
}

// Names an item, or the time of an edit, and gives all members the same order: what is later lies on top.
struct BoardId
{
    static constexpr quint32 Teaches = 1u << 31; // of authors who are teachers or assistants

    quint64 clock = 0; // one more than the highest that its author had seen
    quint32 author = 0; // one board of one member

    bool isByTeacher() const { return (author & Teaches) != 0; }
    bool operator==(const BoardId &other) const { return clock == other.clock && author == other.author; }
    bool operator!=(const BoardId &other) const { return !(*this == other); }
    bool operator<(const BoardId &other) const
    {
        return std::tie(clock, author) < std::tie(other.clock, other.author);
    }
};

// A part of a line. A place on it is the number of the curve (see Ink) and how far along that one, in
// 65536ths.
struct InkSpan
{
    quint32 from = 0;
    quint32 to = std::numeric_limits<quint32>::max();

    bool operator==(const InkSpan &other) const { return from == other.from && to == other.to; }
};

// A letter keeps its name whatever others write around it. One that has gone stays, as the place of what was
// written beside it.
struct BoardLetter
{
    BoardId id;
    QChar letter;
    bool isGone = false;
};
Q_DECLARE_TYPEINFO(BoardLetter, Q_MOVABLE_TYPE);

// A line, a shape, a text or a picture on the board.
struct BoardItem
{
    BoardId id;
    BoardToolType::ShapeType shape = BoardToolType::FreeHand;
    BoardToolType::LineStyle lineStyle = BoardToolType::Solid;
    int size = 0; // width of the line, height of the letters, in logical units
    QRgb color = 0;
    QVector<QPoint> points; // a shape has two, a text its top left corner, a picture that and the opposite
    QVector<InkSpan> erased; // in order, none touching the next

    QString text;
    int textWidth = 0; // where lines break, in logical units; 0: no text
    QVector<BoardLetter> letters; // of a text that was changed: see boardletters.h
    BoardId changed; // the time of the last change, by which size and colour go

    BoardPicturePointer picture;

    QPoint offset; // how far it was moved since it was made
    BoardId moved; // the last move that counts

    QRectF bounds; // in logical units, with the width of the line
    bool hidden = false; // here only, while its text is being edited
    bool wasSaved = false;

    QPoint corner() const { return points.first() + offset; } // where it began, or was moved to
    bool isText() const { return textWidth > 0; }
    bool isPicture() const { return picture != nullptr; }
    bool isLine() const { return !isText() && !isPicture(); }
    // Nothing is left of it. An emptied text stays: somebody else may be writing in it.
    bool isErased() const { return isText() ? text.trimmed().isEmpty() : bounds.isNull(); }
    // Written by who teaches, or some of its letters; or it was saved.
    bool isMark() const
    {
        return wasSaved || id.isByTeacher()
            || std::any_of(letters.begin(), letters.end(),
                [](const BoardLetter &letter) { return !letter.isGone && letter.id.isByTeacher(); });
    }
    // What it takes to lay it out, paint and keep it, in points of a line.
    int weight() const { return 50 * (1 + text.size()) + 3 * letters.size() + points.size(); }
    double margin() const { return isLine() ? size / 2.0 + 1 : 0; } // of the bounds around a line
};
