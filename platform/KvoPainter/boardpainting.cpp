#include "boardpainting.h"

#include "ink.h"

#include <QAbstractTextDocumentLayout>
#include <QCache>
#include <QMutex>
#include <QPainter>
#include <QRandomGenerator>
#include <QTextDocument>

#include <algorithm>
#include <cmath>

namespace {

constexpr double MarkerOpacity = 0.4;

// Far more than a hand draws in one go. Each takes its time, also where nobody sees it.
constexpr int MostDots = 10000;

// Chalk of one colour: grains that let the ground through.
QImage chalk(QRgb color)
{
    constexpr int Size = 128;
    constexpr int MostColors = 32;
    static QCache<QRgb, QImage> made(MostColors);
    static QMutex mutex;
    const QMutexLocker lock(&mutex);
    if (const QImage *image = made.object(color))
        return *image;

    QRandomGenerator random(Size);
    QImage image(Size, Size, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < Size; ++y) {
        auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < Size; ++x) {
            const int cover = random.bounded(6) ? random.bounded(200, 256) : random.bounded(60, 160);
            line[x]
                = qPremultiply(qRgba(qRed(color), qGreen(color), qBlue(color), qAlpha(color) * cover / 255));
        }
    }
    made.insert(color, new QImage(image));
    return image;
}

QBrush brush(const BoardItem &item)
{
    QColor color = QColor::fromRgba(item.color);
    if (item.shape == BoardToolType::Marker)
        color.setAlphaF(color.alphaF() * MarkerOpacity);
    if (item.shape != BoardToolType::Chalk)
        return color;

    constexpr double GrainSize = 1;
    QBrush grains(chalk(item.color));
    grains.setTransform(QTransform::fromScale(GrainSize, GrainSize));
    return grains;
}

QPen pen(const BoardItem &item)
{
    QPen pen(brush(item), item.size, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    if (item.lineStyle == BoardToolType::Solid || Ink::length(item) > 2.0 * MostDots * item.size)
        return pen;
    // In widths of the line; the round ends take one from each gap.
    if (item.lineStyle == BoardToolType::Dashed)
        pen.setDashPattern({3, 3});
    if (item.lineStyle == BoardToolType::Dotted)
        pen.setDashPattern({0.01, 2});
    return pen;
}

// Dashes are counted from the start, shapes close, and Qt places hairlines by both their ends.
bool mayBePaintedInParts(const BoardItem &item, double scale)
{
    return item.lineStyle == BoardToolType::Solid && !Ink::isShape(item.shape) && item.size * scale >= 2;
}

void layOut(QTextDocument &document, const BoardItem &item)
{
    layOutText(document, item.size, item.textWidth);
    document.setPlainText(item.text);
    const auto isFromRight = [](QChar letter) {
        return letter.direction() == QChar::DirR || letter.direction() == QChar::DirAL;
    };
    // Their lines begin at the right edge: that of the text, not of all its room.
    if (std::any_of(item.text.begin(), item.text.end(), isFromRight))
        document.setTextWidth(std::ceil(document.idealWidth()));
}

void paintText(QPainter &painter, const BoardItem &item)
{
    QTextDocument document;
    layOut(document, item);

    QAbstractTextDocumentLayout::PaintContext context;
    context.palette.setColor(QPalette::Text, QColor::fromRgba(item.color));
    painter.save();
    // Letters that aren't laid out yet come right of it or below. They would stay when it goes: only what its
    // bounds hold is painted anew then.
    painter.setClipRect(item.bounds.adjusted(-item.size, -item.size, 0, 0), Qt::IntersectClip);
    painter.translate(fromBoard(item.corner()));
    document.documentLayout()->draw(&painter, context);
    painter.restore();
}

void paintPicture(QPainter &painter, const BoardItem &item, const DecodedPictures &pictures)
{
    const auto found = pictures.find(item.picture);
    if (found == pictures.end() || found->second.isNull()) {
        painter.fillRect(item.bounds, QColor(128, 128, 128, 60));
        return;
    }

    const QImage &image = found->second;
    const QTransform transform = painter.transform();
    const QRect pixels = transform.mapRect(item.bounds).toRect();
    const QSize difference = pixels.size() - image.size();
    if (qAbs(difference.width()) > 1 || qAbs(difference.height()) > 1) {
        painter.drawImage(item.bounds, image);
        return;
    }
    // It was decoded for this place: each of its pixels takes one.
    painter.resetTransform();
    painter.drawImage(pixels.topLeft(), image);
    painter.setTransform(transform);
}

} // namespace

void paintItem(QPainter &painter, const BoardItem &item, const QRectF &area, const DecodedPictures &pictures)
{
    if (item.isPicture()) {
        paintPicture(painter, item, pictures);
        return;
    }
    if (item.isText()) {
        paintText(painter, item);
        return;
    }

    const QPen line = pen(item);
    const QRectF shown = mayBePaintedInParts(item, painter.transform().m11()) ? area : QRectF();
    for (const Ink::Piece &piece : Ink::pieces(item, shown)) {
        QPen pen = line;
        if (pen.style() != Qt::SolidLine) // Qt would make dashes of it, without any
            pen.setDashOffset(piece.start / item.size);
        if (piece.isHead)
            pen.setStyle(Qt::SolidLine);
        painter.strokePath(piece.path, pen);
    }
}

double paintingTime(const BoardItem &item, const QRectF &area, double scale)
{
    // As measured, in ms.
    constexpr double Letter = 0.0002;
    constexpr double Point = 0.0005;
    constexpr double Curve = 0.003; // that shows
    constexpr double Pixel = 0.0006; // along its edge
    constexpr double Mark = 0.001; // a dot or a dash

    if (!item.isLine())
        return item.text.size() * Letter;

    const double across = (area.width() + area.height()) * scale; // no edge goes on beyond the area
    const double ends = 2 * qMin(item.size * scale, across);
    const bool inParts = mayBePaintedInParts(item, scale);
    const QRectF reach = area.translated(-fromBoard(item.offset))
                             .adjusted(-item.margin(), -item.margin(), item.margin(), item.margin());
    double time = item.points.size() * Point + item.erased.size() * (Curve + ends * Pixel);
    double length = 0;
    QPointF from = fromBoard(item.points.first());
    for (const QPoint &point : item.points) {
        const QPointF to = fromBoard(point);
        const double step = (to - from).manhattanLength();
        const bool shows = qMin(from.x(), to.x()) <= reach.right() && qMax(from.x(), to.x()) >= reach.left()
            && qMin(from.y(), to.y()) <= reach.bottom() && qMax(from.y(), to.y()) >= reach.top();
        if (shows || !inParts)
            time += Curve + (qMin(step * scale, across) + ends) * Pixel;
        length += step;
        from = to;
    }
    const bool hasMarks = item.lineStyle != BoardToolType::Solid;
    return hasMarks ? time + qMin(length / item.size, 2.0 * MostDots) * Mark : time;
}

QSize pixelSize(const QRectF &area, double scale)
{
    return (area.size() * scale).toSize().expandedTo({1, 1});
}

void layOutText(QTextDocument &document, int size, double width)
{
    QFont font;
    font.setPixelSize(size);
    font.setHintingPreference(QFont::PreferNoHinting); // else letters move when the scale changes
    document.setDefaultFont(font);
    document.setUseDesignMetrics(true);
    document.setTextWidth(width);
}

QRectF textArea(const BoardItem &item)
{
    QTextDocument document;
    layOut(document, item);
    return {fromBoard(item.corner()), QSizeF(document.idealWidth(), document.size().height())};
}
