/*
 * Paints a sample stroke over a tool button with paintItem(), the function for board items, to
 * preview colour, style, shape and width. The setters store their value and ask for a repaint;
 * paintEvent() then builds a new BoardItem from m_pen. Its points pass through toBoard(), and
 * fromBoard() turns the last one back to place the tip of the pen.
 */
#include "kvopaintertablepenbutton.h"

#include <KvoPainter/boarditem.h>
#include <KvoPainter/boardpainting.h>

#include <QPainter>
#include <QtMath>

namespace {

constexpr int SampleSize = 18; // pixels

// One period of a sine wave in 13 points. At i = 3 the point is (4.5, 3.6) before toBoard(), the
// crest, as y grows downwards; the last is (18, 9).
QVector<QPoint> wave()
{
    constexpr int Steps = 12;
    QVector<QPoint> points;
    for (int i = 0; i <= Steps; ++i) {
        const double part = double(i) / Steps;
        points.append(toBoard(QPointF(part * SampleSize, SampleSize * (0.5 - 0.3 * qSin(part * 2 * M_PI)))));
    }
    return points;
}

QVector<QPoint> corners()
{
    return {toBoard(QPointF(0, SampleSize * 0.85)), toBoard(QPointF(SampleSize, SampleSize * 0.15))};
}

void paintPen(QPainter &painter, const QPointF &tip)
{
    painter.save();
    painter.translate(tip);
    painter.rotate(45);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0xE6, 0xE6, 0xE6));
    painter.drawPolygon(QPolygonF(QVector<QPointF>{{0, 0}, {-2.5, -5}, {-2.5, -15}, {2.5, -15}, {2.5, -5}}));
    painter.restore();
}

} // namespace

KvoPainterTablePenButton::KvoPainterTablePenButton(QWidget *parent)
    : QToolButton(parent)
{ }

void KvoPainterTablePenButton::setisEdbPreView(bool on)
{
    m_showsPen = on;
    update();
}

void KvoPainterTablePenButton::setNeedColor(const QColor &color)
{
    m_pen.color = color;
    update();
}

void KvoPainterTablePenButton::setLineStyle(BoardToolType::LineStyle style)
{
    m_pen.lineStyle = style;
    update();
}

void KvoPainterTablePenButton::setLineType(BoardToolType::ShapeType shape)
{
    m_pen.shape = shape;
    update();
}

void KvoPainterTablePenButton::setLineWidth(int width)
{
    m_pen.size = width;
    update();
}

void KvoPainterTablePenButton::paintEvent(QPaintEvent *event)
{
    QToolButton::paintEvent(event);

    BoardItem sample;
    sample.shape = m_pen.shape;
    sample.lineStyle = m_pen.lineStyle;
    sample.size = m_pen.size;
    sample.color = m_pen.color.rgba();
    const bool isLine = m_pen.shape == BoardToolType::FreeHand || m_pen.shape == BoardToolType::Marker
        || m_pen.shape == BoardToolType::Chalk;
    sample.points = isLine ? wave() : corners();

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(width() / 2.0, height() / 2.0);
    if (m_showsPen) { // it needs room of its own
        painter.scale(0.85, 0.85);
        // The shift is scaled too: it moves the sample 4.25 pixels left and 3.4 down, because the
        // pen's body reaches from the tip to the upper right.
        painter.translate(-5, 4);
    }
    painter.translate(-SampleSize / 2.0, -SampleSize / 2.0);
    constexpr int Dark = 0x60; // nearly as the button
    // Pure red has a grey value of 87 and gets the edge, which adds 1 on each side of the stroke;
    // pure green has 127 and gets none.
    if (qGray(sample.color) < Dark) {
        BoardItem edge = sample;
        edge.size += 2;
        edge.color = 0xFF9A9A9A;
        paintItem(painter, edge, {});
    }
    paintItem(painter, sample, {});
    if (m_showsPen)
        paintPen(painter, fromBoard(sample.points.last()));
}
