#include "eraserhand.h"

#include "boardlayer.h"
#include "ink.h"

#include <KvoWidgets/simplemessagepopup.h>

#include <QGuiApplication>
#include <QPainter>
#include <QPainterPath>
#include <QtMath>

namespace {

bool passes(const QLineF &way, double radius, const QRectF &area)
{
    const QRectF around = area.adjusted(-radius, -radius, radius, radius);
    if (qMax(way.x1(), way.x2()) < around.left() || qMin(way.x1(), way.x2()) > around.right()
        || qMax(way.y1(), way.y2()) < around.top() || qMin(way.y1(), way.y2()) > around.bottom())
        return false;
    QPainterPath path(way.p1());
    path.lineTo(way.p2());
    return around.contains(way.p1()) || path.intersects(around);
}

} // namespace

void EraserHand::press(const QPointF &place)
{
    m_last = place;
    m_top = m_bottom = place.y();
    m_pressed.reset();
    const BoardItem *top = m_layer.document().itemAt(place, 0);
    const bool takesPictures = m_tool.eraser == BoardToolType::WholeStroke;
    if (top && (top->isText() || (top->isPicture() && takesPictures)))
        m_pressed = top->id;
    else
        rub(QLineF(place, place));
}

void EraserHand::drag(const QPointF &place)
{
    const QLineF way(m_last, place);
    if (m_pressed && way.length() < reach())
        return; // a press trembles
    if (rub(way))
        m_pressed.reset();
    m_last = place;
    m_top = qMin(m_top, place.y());
    m_bottom = qMax(m_bottom, place.y());
}

void EraserHand::release()
{
    const BoardItem *item = m_pressed ? m_layer.document().item(*m_pressed) : nullptr;
    m_pressed.reset();
    if (!item)
        return;
    const double reached = m_bottom - m_top + 1.5 * item->size; // a press reaches one line, or two
    if (item->isPicture() || reached > item->bounds.height() / 2)
        m_layer.edit(RemoveItems{{item->id}});
    else if (!std::exchange(m_hasExplained, true))
        SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_Board_RubOverText"), nullptr);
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

    // X11 counts to the middle in pixels of the screen; elsewhere Qt finds it.
    const int middle = QGuiApplication::platformName() == QLatin1String("xcb") ? ring.width() / 2 : -1;
    return QCursor(ring, middle, middle);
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

bool EraserHand::rub(const QLineF &way)
{
    BoardDocument &document = m_layer.document();
    RubOut rubbed;
    RemoveItems gone;
    for (const auto &[id, item] : document.items()) {
        if (!item.isLine() || !passes(way, radius(), item.bounds))
            continue;
        const QVector<InkSpan> spans = Ink::touched(item, way, radius() + item.size / 2.0);
        if (m_tool.eraser != BoardToolType::WholeStroke) {
            for (const InkSpan &span : spans)
                rubbed.parts.append({id, span});
        } else if (!spans.isEmpty()) {
            gone.ids.append(id);
        }
    }

    if (!rubbed.parts.isEmpty())
        m_layer.edit(rubbed);
    BoardId last; // the parts of a line follow each other
    for (const RubOut::Part &part : qAsConst(rubbed.parts)) {
        if (part.id != last && Ink::pieces(*document.item(part.id)).isEmpty())
            gone.ids.append(part.id);
        last = part.id;
    }
    if (!gone.ids.isEmpty())
        m_layer.edit(gone);
    return !rubbed.parts.isEmpty() || !gone.ids.isEmpty();
}
