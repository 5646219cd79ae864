#include "eraserhand.h"

#include "boardlayer.h"
#include "ink.h"

#include <QGuiApplication>
#include <QPainter>
#include <QtMath>

void EraserHand::press(const QPointF &place)
{
    m_last = place;
    rub(QLineF(place, place));
}

void EraserHand::drag(const QPointF &place)
{
    rub(QLineF(m_last, place));
    m_last = place;
}

QCursor EraserHand::cursor() const
{
    constexpr double Largest = 200; // bigger cursors are refused
    const double size = qMin(2 * radius() / m_pixel, Largest);
    const double ratio = qApp->devicePixelRatio();
    QPixmap ring(QSize(qCeil(size) + 2, qCeil(size) + 2) * ratio);
    ring.setDevicePixelRatio(ratio);
    ring.fill(Qt::transparent);

    QPainter painter(&ring);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QColor(0, 0, 0, 160));
    painter.setBrush(QColor(255, 255, 255, 120));
    painter.drawEllipse(QRectF(1, 1, size, size));
    return QCursor(ring);
}

double EraserHand::radius() const
{
    switch (m_tool.eraser) {
    case BoardToolType::Small:
        return 5;
    case BoardToolType::Medium:
        return 12;
    case BoardToolType::Large:
        return 28;
    case BoardToolType::WholeStroke:
        break;
    }
    return reach();
}

void EraserHand::rub(const QLineF &way)
{
    const double margin = radius();
    const QRectF touched = QRectF(way.p1(), way.p2()).normalized().adjusted(-margin, -margin, margin, margin);
    BoardDocument &document = m_layer.document();
    RubOut rubbed;
    RemoveItems gone;
    for (const auto &[id, item] : document.items()) {
        if (!item.bounds.intersects(touched))
            continue;
        const QVector<InkSpan> spans
            = item.isText() ? QVector<InkSpan>() : Ink::touched(item, way, margin + item.size / 2.0);
        if (item.isText() || (m_tool.eraser == BoardToolType::WholeStroke && !spans.isEmpty()))
            gone.ids.append(id);
        else
            std::transform(
                spans.begin(), spans.end(), std::back_inserter(rubbed.parts), [id = id](const InkSpan &span) {
                    return RubOut::Part{id, span};
                });
    }

    if (!rubbed.parts.isEmpty())
        m_layer.edit(rubbed);
    for (const RubOut::Part &part : qAsConst(rubbed.parts)) {
        if (!gone.ids.contains(part.id) && Ink::pieces(*document.item(part.id)).isEmpty())
            gone.ids.append(part.id);
    }
    if (!gone.ids.isEmpty())
        m_layer.edit(gone);
}
