/*
 * Carries out one gesture of the eraser, from press to release. Lines are rubbed out during the
 * movement, while texts and pictures are decided on at the release, when the whole way is known.
 * For that, press() resets the state, drag() gathers the way and where lines were taken, and
 * release() weighs both. After cancel() the release does nothing, but lines already rubbed out
 * stay so.
 */
#include "eraserhand.h"

#include "boardlayer.h"
#include "ink.h"

#include <KvoWidgets/simplemessagepopup.h>

#include <QGuiApplication>
#include <QPainter>
#include <QPainterPath>
#include <QtMath>

namespace {

// A cheap test ahead of Ink::touched(), which measures exactly. A press has both ends in one place
// and makes a path without length, so only contains() can find it.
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
    m_way = QRectF(place, place);
    m_isDragged = false;
    m_mayTakeTexts = true;
    m_rubbed = {};
    const BoardItem *top = m_layer.document().itemAt(place, 0);
    const bool takesPictures = m_tool.eraser == BoardToolType::WholeStroke;
    const bool isHit = top && (top->isText() || (top->isPicture() && takesPictures));
    m_pressed = isHit ? top->id : BoardId();
    m_meetsMarks = false;
    // On a text or picture nothing is rubbed yet; a drag that follows still starts from this
    // place.
    if (!isHit)
        rub(QLineF(place, place));
}

void EraserHand::drag(const QPointF &place)
{
    const QLineF way(m_last, place);
    // m_last stays where it is until then, so small steps add up to the distance from the press.
    if (!m_isDragged && way.length() < reach())
        return; // a press trembles
    m_isDragged = true;
    rub(way);
    m_last = place;
    // Grown by hand, since a single point is a null rectangle and uniting would pass over it.
    m_way = QRectF(QPointF(qMin(m_way.left(), place.x()), qMin(m_way.top(), place.y())),
        QPointF(qMax(m_way.right(), place.x()), qMax(m_way.bottom(), place.y())));
}

void EraserHand::release()
{
    // Cleared at once, so that a second release finds nothing to do.
    if (!std::exchange(m_mayTakeTexts, false))
        return;
    RemoveItems gone;
    bool leavesText = false;
    for (const auto &[id, item] : m_layer.document().items()) {
        const bool isPressed = id == m_pressed && m_rubbed.isNull();
        const bool isAlong = item.isText() && (m_isDragged ? isRubbedAlong(item) : isPressed);
        // With size 20 a press reaches 24. A text 72 high needs more than 36, so the way has to be
        // over 12 high as well.
        const double reached = m_way.height() + 1.2 * item.size; // a press reaches one line
        const bool isMeant
            = isAlong ? reached > item.bounds.height() / 2 : item.isPicture() && isPressed && !m_isDragged;
        // A tap leaves the text of others even where mayTake() allows it; rubbing along it takes
        // it.
        const bool isTap = item.isText() && !m_isDragged;
        if (isMeant && !mayTake(item))
            m_meetsMarks = true;
        else if (isMeant && !(isTap && isOthers(item)))
            gone.ids.append(id);
        else
            leavesText |= item.isText() && (isAlong || isPressed);
    }
    if (!gone.ids.isEmpty())
        m_layer.edit(gone);
    else if (m_meetsMarks && m_rubbed.isNull())
        tellThatMarksStay();
    else if (leavesText)
        SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_Board_RubOverText"), nullptr);
}

// And not only passed, nor is it a line over it that was rubbed out.
bool EraserHand::isRubbedAlong(const BoardItem &text) const
{
    const QRectF &area = text.bounds;
    // Of a text from 100 to 300, a way from 50 to 180 covers 80, too little; one up to 210 covers
    // 110 and is enough.
    const double width = qMin(m_way.right(), area.right()) - qMax(m_way.left(), area.left());
    // Compared edge by edge, as intersects() is false for a way without height.
    return width > area.width() / 2 && m_way.top() < area.bottom() && m_way.bottom() > area.top()
        && !m_rubbed.intersects(area);
}

QCursor EraserHand::cursor() const
{
    constexpr double Largest = 200; // bigger cursors are refused
    const double size = qMin(2 * radius() / m_pixel, Largest);
    const double ratio = qApp->devicePixelRatio();
    // One pixel more on each side, so that the smoothed edge of the ring isn't cut off.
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
    // Whole strokes have no width of their own to choose.
    return reach();
}

void EraserHand::rub(const QLineF &way)
{
    BoardDocument &document = m_layer.document();
    RubOut rubbed;
    RemoveItems gone;
    for (const auto &[id, item] : document.items()) {
        if (!item.isLine() || !passes(way, radius(), item.bounds))
            continue;
        // Distances are taken to the middle of the line, so half its thickness is added.
        const QVector<InkSpan> spans = Ink::touched(item, way, radius() + item.size / 2.0);
        if (spans.isEmpty())
            continue;
        if (!mayTake(item)) {
            m_meetsMarks = true;
            continue;
        }
        // The margin gives a press or a level way some area; otherwise m_rubbed could stay null or
        // meet no text.
        m_rubbed |= QRectF(way.p1(), way.p2()).normalized().adjusted(-1, -1, 1, 1);
        if (m_tool.eraser == BoardToolType::WholeStroke) {
            gone.ids.append(id);
            m_rubbed |= item.bounds;
            continue;
        }
        for (const InkSpan &span : spans)
            rubbed.parts.append({id, span});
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
}
