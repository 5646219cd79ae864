/*
 * Turns the stored points of an item into curves and works out what of them is visible, how long
 * it is and what an eraser touches. outline() comes first everywhere: it makes the quadratic
 * curves, and a place on the line is the number of a curve plus the share of it passed, times
 * CurveStep. Erased spans are kept in these units, so the count and order of curves for an item
 * must not change, or old gaps would move. visibleSpans() and partIn() cut the curves for painting
 * and sampling, while touched() leads back from a way of the eraser to spans.
 */
#include "ink.h"

#include <QtMath>

#include <algorithm>

namespace {

using Ink::Curve;
using Ink::CurveStep;

// With the control point halfway, the curve runs evenly: a quarter of the parameter is a quarter
// of the length.
Curve straight(const QPointF &from, const QPointF &to)
{
    return {from, (from + to) / 2, to};
}

// Curves from the middle of one step to the middle of the next, bent towards the point between.
QVector<Curve> smooth(const QVector<QPointF> &points)
{
    QVector<Curve> curves;
    curves.reserve(points.size());
    QPointF from = points.first();
    for (int i = 0; i < points.size(); ++i) {
        // Points at 0, 10 and 20 give curves from 0 to 5, 5 to 15 and 15 to 20. The last point
        // stands in for its missing neighbour, so the line ends on it. There are as many curves as
        // points, and a single point makes one without length.
        const QPointF to = (points.at(i) + points.value(i + 1, points.at(i))) / 2;
        curves.append({from, points.at(i), to});
        from = to;
    }
    return curves;
}

// Two opposite corners, in either order. There are four curves even when it is flat.
QVector<Curve> rectangle(const QPointF &a, const QPointF &c)
{
    const QPointF b(c.x(), a.y());
    const QPointF d(a.x(), c.y());
    return {straight(a, b), straight(b, c), straight(c, d), straight(d, a)};
}

QVector<Curve> ellipse(const QPointF &corner, const QPointF &opposite)
{
    constexpr int Count = 16;
    constexpr double Step = 2 * M_PI / Count;
    const QPointF middle = (corner + opposite) / 2;
    const QPointF radius = opposite - middle;
    // A factor of 1 lies on the ellipse. The control points lie about 2 % outside, at 1 /
    // cos(11.25°), where the tangents of both ends meet.
    const auto at = [&](double angle, double factor) {
        return middle + factor * QPointF(radius.x() * std::cos(angle), radius.y() * std::sin(angle));
    };

    QVector<Curve> curves;
    for (int i = 0; i < Count; ++i)
        curves.append({at(i * Step, 1), at((i + 0.5) * Step, 1 / std::cos(Step / 2)), at((i + 1) * Step, 1)});
    return curves;
}

QVector<Curve> arrow(const QPointF &from, const QPointF &tip, double width)
{
    constexpr double WingAngle = 28;
    QLineF wing(tip, from);
    // Without a length there is no direction for the wings, so the shaft comes alone.
    if (qFuzzyIsNull(wing.length()))
        return {straight(from, tip)};

    wing.setLength(8 + 3 * width);
    wing.setAngle(wing.angle() + WingAngle);
    const QPointF left = wing.p2();
    // Turned back from the first wing: 28 degrees to one side, then 56 to the other.
    wing.setAngle(wing.angle() - 2 * WingAngle);
    // The shaft has to stay first, since pieces() takes each later curve for the head. The wings
    // follow each other through the tip, so they can be drawn in one go.
    return {straight(from, tip), straight(left, tip), straight(tip, wing.p2())};
}

// What is left between the erased spans.
QVector<InkSpan> visibleSpans(const BoardItem &item, int curves)
{
    const quint32 end = curves * CurveStep;
    QVector<InkSpan> spans;
    quint32 from = 0;
    // Relies on gaps that are in order and apart, as unite() leaves them. With an end of 300, gaps
    // of 0 to 50 and 120 to 200 leave 50 to 120 and 200 to 300.
    for (const InkSpan &gone : item.erased) {
        if (from < gone.from && from < end)
            spans.append({from, qMin(gone.from, end)});
        from = gone.to;
    }
    if (from < end)
        spans.append({from, end});
    return spans;
}

// What lies in the span of a curve that it touches.
Curve partIn(const InkSpan &span, const QVector<Curve> &curves, int number)
{
    // Shares of this one curve: a span that begins at 2.5 curves gives 0.5 for curve 2 and 0 for
    // curve 3.
    const double begin = qMax(0.0, span.from / double(CurveStep) - number);
    const double end = qMin(1.0, span.to / double(CurveStep) - number);
    return begin > 0 || end < 1 ? curves.at(number).part(begin, end) : curves.at(number);
}

double distance(const QPointF &point, const QLineF &way)
{
    const QPointF along = way.p2() - way.p1();
    const double square = QPointF::dotProduct(along, along);
    // A press has a way without length; then the distance to its one point counts.
    const double t = square > 0 ? QPointF::dotProduct(point - way.p1(), along) / square : 0;
    return QLineF(point, way.pointAt(qBound(0.0, t, 1.0))).length();
}

// The part of a straight piece that is close to the way. Along the piece the distance has a single valley, so
// its bottom and then both edges are found by halving.
bool closePart(const QLineF &piece, const QLineF &way, double limit, double &begin, double &end)
{
    constexpr int Steps = 24;
    const auto height = [&](double t) { return distance(piece.pointAt(t), way); };

    double low = 0;
    double high = 1;
    // Each step drops the third that can't hold the bottom, so after 24 less than a ten-thousandth
    // of the piece is left.
    for (int i = 0; i < Steps; ++i) {
        const double third = (high - low) / 3;
        if (height(low + third) < height(high - third))
            high -= third;
        else
            low += third;
    }
    const double bottom = (low + high) / 2;
    if (height(bottom) > limit)
        return false;

    // The inner value stays within the limit at every step, so the edge that comes back is never
    // too far out.
    const auto edge = [&](double inside, double outside) {
        if (height(outside) <= limit)
            return outside;
        for (int i = 0; i < Steps; ++i) {
            const double middle = (inside + outside) / 2;
            (height(middle) <= limit ? inside : outside) = middle;
        }
        return inside;
    };
    begin = edge(bottom, 0);
    end = edge(bottom, 1);
    return true;
}

// Between the way from end to end and the one by the control point: what bends gently is as good as exact.
double lengthOf(const Curve &curve)
{
    const double roundabout
        = QLineF(curve.from, curve.control).length() + QLineF(curve.control, curve.to).length();
    // Exact for straight curves: ends 10 apart give (20 + 10) / 3 = 10. A right-angled bend with
    // sides of 10 gives 16.09 instead of 16.23.
    return (2 * QLineF(curve.from, curve.to).length() + roundabout) / 3;
}

// How far places lie along the line. Ask for them in order: each curve is measured once.
class Measure
{
public:
    // Keeps only a reference, so the curves have to outlive it.
    explicit Measure(const QVector<Curve> &curves)
        : m_curves(curves)
    { }

    double lengthTo(quint32 place)
    {
        for (; m_counted < m_curves.size() && (m_counted + 1) * CurveStep <= place; ++m_counted)
            m_length += lengthOf(m_curves.at(m_counted));
        // The started curve is measured for this answer only and not added to m_length, as a later
        // place may lie further along it.
        const double part = place / double(CurveStep) - m_counted;
        const bool isInside = part > 0 && m_counted < m_curves.size();
        return isInside ? m_length + lengthOf(m_curves.at(m_counted).part(0, part)) : m_length;
    }

private:
    const QVector<Curve> &m_curves;
    int m_counted = 0;
    double m_length = 0;
};

void append(QPainterPath &path, const Curve &curve)
{
    // True when the direction changes by more than a right angle. The path has to stand at the
    // start of the curve already.
    const bool turnsBack = QPointF::dotProduct(curve.control - curve.from, curve.to - curve.control) < 0;
    if (!turnsBack) {
        path.quadTo(curve.control, curve.to);
        return;
    }
    // A broad pen would cut the turn off flat; between straight lines it goes round.
    constexpr int Straights = 16;
    for (int i = 1; i <= Straights; ++i)
        path.lineTo(curve.at(double(i) / Straights));
}

// A quadratic curve never leaves the triangle of its three points, so this box holds it, though it
// may be too large.
QRectF hull(const Curve &curve)
{
    const auto x = std::minmax({curve.from.x(), curve.control.x(), curve.to.x()});
    const auto y = std::minmax({curve.from.y(), curve.control.y(), curve.to.y()});
    return QRectF(QPointF(x.first, y.first), QPointF(x.second, y.second));
}

QRectF around(const QRectF &rect, double margin)
{
    return rect.adjusted(-margin, -margin, margin, margin);
}

} // namespace

bool Ink::isShape(BoardToolType::ShapeType type)
{
    // Rests on the order of the enum, in which the shapes stand together.
    return type >= BoardToolType::Line && type <= BoardToolType::Ellipse;
}

QPointF Ink::Curve::at(double t) const
{
    return (1 - t) * (1 - t) * from + 2 * t * (1 - t) * control + t * t * to;
}

Ink::Curve Ink::Curve::part(double begin, double end) const
{
    // The control point of the shorter curve, which follows the old one exactly. From 0 to 0.5 it
    // is the middle between the start and the old control point.
    const QPointF middle
        = (1 - begin) * (1 - end) * from + (begin + end - 2 * begin * end) * control + begin * end * to;
    return {at(begin), middle, at(end)};
}

QVector<Ink::Curve> Ink::outline(const BoardItem &item)
{
    const QPointF offset = fromBoard(item.offset);
    QVector<QPointF> points;
    points.reserve(item.points.size());
    for (const QPoint &point : item.points)
        points.append(fromBoard(point) + offset);

    // Shapes use only their first and last point; an item without points is not allowed for here.
    switch (item.shape) {
    case BoardToolType::Line:
        return {straight(points.first(), points.last())};
    case BoardToolType::Arrow:
        return arrow(points.first(), points.last(), item.size);
    case BoardToolType::Rectangle:
        return rectangle(points.first(), points.last());
    case BoardToolType::Ellipse:
        return ellipse(points.first(), points.last());
    default:
        return smooth(points);
    }
}

// An area leaves out curves but not pieces, so an empty list means that all is erased.
QVector<Ink::Piece> Ink::pieces(const BoardItem &item, const QRectF &area)
{
    const QVector<Curve> curves = outline(item);
    Measure measure(curves);
    QVector<Piece> pieces;
    for (const InkSpan &span : visibleSpans(item, curves.size())) {
        bool isNew = true;
        for (int i = span.from / CurveStep; i < curves.size() && i * CurveStep < span.to; ++i) {
            const Curve curve = partIn(span, curves, i);
            const bool isHead = item.shape == BoardToolType::Arrow && i > 0;
            // A new piece begins after each gap and where the shaft of an arrow passes into its
            // head.
            if (isNew || (isHead && !pieces.last().isHead)) {
                // Counted from the start of the whole line, gaps included. The spans come in
                // order, as Measure needs.
                const double start = item.lineStyle == BoardToolType::Solid ? 0 : measure.lengthTo(span.from);
                pieces.append({QPainterPath(curve.from), start, isHead});
                isNew = false;
            }
            if (!area.isNull() && !around(hull(curve), item.margin()).intersects(area))
                continue;
            QPainterPath &path = pieces.last().path;
            // After a curve left out for the area, the path has to jump instead of drawing a line
            // across.
            if (path.currentPosition() != curve.from)
                path.moveTo(curve.from);
            append(path, curve);
        }
    }
    for (Piece &piece : pieces) {
        if (piece.path.isEmpty()) // a dot, which would not be painted without any length
            piece.path.lineTo(piece.path.currentPosition() + QPointF(0.01, 0));
    }
    return pieces;
}

// Of the whole line, erased parts included.
double Ink::length(const BoardItem &item)
{
    const QVector<Curve> curves = outline(item);
    return Measure(curves).lengthTo(curves.size() * CurveStep);
}

QVector<QPointF> Ink::samples(const BoardItem &item, int count)
{
    const QVector<Curve> curves = outline(item);
    QVector<Curve> left;
    double length = 0;
    for (const InkSpan &span : visibleSpans(item, curves.size())) {
        for (quint32 i = span.from / CurveStep; i * CurveStep < span.to; ++i) {
            left.append(partIn(span, curves, int(i)));
            length += lengthOf(left.last());
        }
    }

    QVector<QPointF> places;
    const double step = length / count;
    double passed = 0;
    for (const Curve &curve : qAsConst(left)) {
        const double end = passed + lengthOf(curve);
        // Places lie in the middle of equal steps: 4 on a length of 40 come at 5, 15, 25 and 35.
        // Counting from the places found so far carries the spacing over from curve to curve.
        for (double next = (places.size() + 0.5) * step; next < end; next += step)
            places.append(curve.at((next - passed) / (end - passed)));
        passed = end;
    }
    // A dot has no length to divide and gives its one place; a line that is wholly erased gives
    // none.
    if (places.isEmpty() && !left.isEmpty())
        places.append(left.first().from);
    return places;
}

// Takes in whole curves, also one that only begins where the span ends, and doesn't regard what is
// erased.
QRectF Ink::bounds(const BoardItem &item, const InkSpan &span)
{
    const QVector<Curve> curves = outline(item);
    QRectF area;
    // Each with its margin: uniting rectangles forgets those without height, as straight lines are.
    for (int i = span.from / CurveStep; i < curves.size() && i * CurveStep <= span.to; ++i)
        area |= around(hull(curves.at(i)), item.margin());
    return area;
}

QRectF Ink::boundsLeft(const BoardItem &item)
{
    QRectF area;
    for (const Piece &piece : pieces(item))
        area |= around(piece.path.controlPointRect(), item.margin());
    return area;
}

QVector<InkSpan> Ink::touched(const BoardItem &item, const QLineF &way, double limit)
{
    constexpr int Straights = 4; // a curve is short enough to be taken for so many straight pieces
    const QRectF reach = around(QRectF(way.p1(), way.p2()).normalized(), limit);
    const QVector<Curve> curves = outline(item);
    QVector<InkSpan> close;
    for (int i = 0; i < curves.size(); ++i) {
        // The margin of 1 gives level and upright lines some area, without which they would
        // intersect nothing.
        if (!around(hull(curves.at(i)), 1).intersects(reach))
            continue;
        for (int j = 0; j < Straights; ++j) {
            const QLineF piece(
                curves.at(i).at(double(j) / Straights), curves.at(i).at(double(j + 1) / Straights));
            double begin = 0;
            double end = 0;
            if (!closePart(piece, way, limit, begin, end))
                continue;
            // Halfway along the second straight piece of curve 2 is 2 + 1.5 / 4 = 2.375 curves.
            const auto place
                = [&](double t) { return quint32((i + (j + t) / Straights) * double(CurveStep)); };
            unite(close, {place(begin), place(end)});
        }
    }

    QVector<InkSpan> left;
    for (const InkSpan &visible : visibleSpans(item, curves.size())) {
        for (const InkSpan &span : qAsConst(close)) {
            // Cut down to what is still visible, so an empty answer means that nothing new is
            // taken.
            const InkSpan both = {qMax(span.from, visible.from), qMin(span.to, visible.to)};
            if (both.from < both.to)
                left.append(both);
        }
    }
    return left;
}

void Ink::unite(QVector<InkSpan> &spans, InkSpan span)
{
    // Needs spans in order and apart, and keeps them so. The first that can join is the one that
    // doesn't end before the new one begins; mere touching is enough. Adding 10 to 20 to the spans
    // 0 to 10, 20 to 30 and 40 to 50 leaves 0 to 30 and 40 to 50.
    auto first = std::lower_bound(spans.begin(), spans.end(), span.from,
        [](const InkSpan &other, quint32 from) { return other.to < from; });
    auto last = first;
    for (; last != spans.end() && last->from <= span.to; ++last) {
        span.from = qMin(span.from, last->from);
        span.to = qMax(span.to, last->to);
    }
    spans.insert(spans.erase(first, last), span);
}
