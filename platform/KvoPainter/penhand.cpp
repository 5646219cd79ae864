#include "penhand.h"

#include "boardlayer.h"
#include "ink.h"

#include <QLineF>

#include <numeric>

namespace {
constexpr int SendInterval = 40; // ms
}

PenHand::PenHand(const BoardToolBase &tool, BoardLayer &layer)
    : BoardHand(tool, layer)
    , m_isShape(Ink::isShape(tool.shape))
{
    m_sending.setSingleShot(true);
    m_sending.setInterval(SendInterval);
    QObject::connect(&m_sending, &QTimer::timeout, [this] { send(); });
}

void PenHand::press(const QPointF &place)
{
    m_last = place;
    if (!m_isShape)
        begin(place); // a touch makes a dot
}

void PenHand::drag(const QPointF &place)
{
    constexpr double Step = 4; // pixels
    if (!m_stroke)
        begin(m_last);
    if (!m_layer.document().item(*m_stroke))
        return; // somebody has erased it or cleared the board: the rest of the line is void

    AddPoints edit{*m_stroke, 1 + m_points.size(), {}};
    m_places.append(place);
    if (!m_isShape && QLineF(m_last, place).length() >= Step * m_pixel) {
        m_last = std::accumulate(m_places.begin(), m_places.end(), QPointF()) / m_places.size();
        m_places.clear();
        m_points.append(toBoard(m_last));
        edit.points.append(m_points.last());
    }
    m_tip = toBoard(place);
    edit.points.append(*m_tip);
    m_layer.document().apply(edit);

    if (edit.first + edit.points.size() >= BoardLimits::StrokePoints - 1) {
        release();
        begin(place);
    } else if (!m_sending.isActive()) {
        m_sending.start();
    }
}

void PenHand::jump(const QPointF &place)
{
    if (m_isShape) {
        drag(place);
        return;
    }
    release();
    m_last = place; // the line goes on once the board rests: no dot for each step of its way
}

void PenHand::release()
{
    m_sending.stop();
    // After a broken line the board may still lack what the class hadn't got yet: the hand has all of it.
    if (m_stroke && m_tip)
        m_layer.finishLine({*m_stroke, 1, m_points + QVector<QPoint>{*m_tip}});
    m_stroke.reset();
}

void PenHand::cancel()
{
    m_sending.stop();
    if (m_stroke)
        m_layer.edit(RemoveItems{{*m_stroke}});
    m_stroke.reset();
}

void PenHand::begin(const QPointF &place)
{
    BeginStroke stroke;
    stroke.id = m_layer.document().nextId();
    stroke.shape = m_tool.shape;
    stroke.lineStyle = m_tool.lineStyle;
    stroke.size = qBound(1, m_tool.size, BoardLimits::Size);
    stroke.color = m_tool.color.rgba();
    stroke.start = toBoard(place);
    m_layer.edit(stroke);

    m_stroke = stroke.id;
    m_last = place;
    m_places.clear();
    m_sent = 0;
    m_points.clear();
    m_tip.reset();
}

void PenHand::send()
{
    m_sending.stop();
    m_layer.edit(AddPoints{*m_stroke, 1 + m_sent, m_points.mid(m_sent) + QVector<QPoint>{*m_tip}});
    m_sent = m_points.size();
}
