#pragma once

#include "boarditem.h"

#include <QLineF>
#include <QPainterPath>

// The geometry of lines and shapes, in logical units.
namespace Ink {

// Places on the line that begin a curve are multiples of this.
constexpr quint32 CurveStep = 1 << 16;

// Two points make it, not all that the hand passes.
bool isShape(BoardToolType::ShapeType type);

// A piece of a parabola. Straight ones have their control point halfway.
struct Curve
{
    QPointF from;
    QPointF control;
    QPointF to;

    QPointF at(double t) const;
    Curve part(double begin, double end) const;
};

// The whole line in the order in which it is drawn, with what was erased. Where a hand drew it, it runs
// smoothly along the points.
QVector<Curve> outline(const BoardItem &item);

struct Piece
{
    QPainterPath path;
    double start = 0; // how far along the line it begins
    bool isHead = false; // of an arrow, never in dashes
};

// What is left of the line; with an area only the curves that show there.
QVector<Piece> pieces(const BoardItem &item, const QRectF &area = {});

double length(const BoardItem &item);

// So many places, spread evenly over what is left of the line; one for a dot.
QVector<QPointF> samples(const BoardItem &item, int count);

// Where that part of the line can be, its width included.
QRectF bounds(const BoardItem &item, const InkSpan &span = {});

// The same of what is left of the line.
QRectF boundsLeft(const BoardItem &item);

// The parts left of the line that come closer to the way than this.
QVector<InkSpan> touched(const BoardItem &item, const QLineF &way, double distance);

// Adds to spans that are in order and apart, and keeps them so.
void unite(QVector<InkSpan> &spans, InkSpan span);

} // namespace Ink
