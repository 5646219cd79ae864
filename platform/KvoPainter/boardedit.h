#pragma once

#include "boarditem.h"

#include <QByteArray>

#include <optional>
#include <variant>

// Everything that can happen to a board. Edits may arrive twice, and those of different members in any order:
// the board ends the same.

struct BeginStroke
{
    BoardId id;
    BoardToolType::ShapeType shape = BoardToolType::FreeHand;
    BoardToolType::LineStyle lineStyle = BoardToolType::Solid;
    int size = 0;
    QRgb color = 0;
    QPoint start;
};

struct AddPoints
{
    BoardId id;
    int first = 0; // index of the first one; points from there on are replaced
    QVector<QPoint> points;
};

struct PlaceText
{
    BoardId id;
    int size = 0;
    QRgb color = 0;
    QPoint corner;
    int width = 0;
    QString text;
};

// What somebody has written in a text, at one place. Others do at the same time.
struct ChangeText
{
    struct Run
    {
        BoardId first;
        int count = 1; // their names follow each other
    };
    BoardId id;
    BoardId time; // also the name of the first new letter; the next ones follow
    int size = 0;
    QRgb color = 0;
    BoardId before; // the letter behind which …
    QString text; // … these come …
    QVector<Run> gone; // … and these go, as they stand there
};

struct RubOut
{
    struct Part
    {
        BoardId id;
        InkSpan span;
    };
    QVector<Part> parts;
};

struct RemoveItems
{
    QVector<BoardId> ids;
};

struct MoveItems
{
    struct Place
    {
        BoardId id;
        QPoint offset;
    };
    BoardId time;
    QVector<Place> places;
};

// Somebody has saved them.
struct MarkSaved
{
    QVector<BoardId> ids;
};

// What the board held with this fingerprint is saved as a whole, or given up.
struct SettleBoard
{
    QString fingerprint; // as hexadecimal digits
};

// Only in files and on this computer: it needs the picture beside its record.
struct PlacePicture
{
    BoardId id;
    QPoint corner;
    QPoint opposite;
    quint32 number = 0; // of the picture in the file
    BoardPicturePointer picture;
};

// How the picture below the board lies for all that is drawn there.
struct TurnPicture
{
    BoardId time;
    int quarters = 0; // clockwise
};

using BoardEdit = std::variant<BeginStroke, AddPoints, PlaceText, RubOut, RemoveItems, MoveItems,
    PlacePicture, ChangeText, MarkSaved, TurnPicture, SettleBoard>;

namespace BoardLimits {
constexpr quint64 Clock = quint64(1) << 60;
constexpr int Coordinate = 1 << 29; // BoardPrecision included
constexpr int StrokePoints = 5000;
constexpr int StrokeReach = 1 << 21; // how far a point may lie from the first one
constexpr int Gaps = 1000; // in one line; with more it is gone: no hand rubs so, and each takes its time
constexpr int ListLength = 10000; // parts, ids and places of one edit
constexpr int TextLength = 10000;
constexpr int TextLetters = 3 * TextLength; // with those that have gone
constexpr int TextWidth = 100000;
constexpr int Size = 1000;
constexpr int RecordBytes = 256 * 1024;
// Of a whole board, where no hand gets in days: see BoardItem::weight().
constexpr int Weight = 6000000;
constexpr int FileEdits = 500000; // each item takes four at most
} // namespace BoardLimits

// The binary form in which an edit travels, led by a version. Nothing comes back for bytes that are no edit:
// cut short, too long, beyond the limits or of a later version.
QByteArray toRecord(BoardEdit edit);
std::optional<BoardEdit> fromRecord(const QByteArray &record);
// With so many bytes begin the records of all points of the same line, and no others.
int keySizeOf(const AddPoints &edit);
