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

    AddPoints edit{*m_stroke, m_sent + m_unsent.size(), {}};
    m_places.append(place);
    if (!m_isShape && QLineF(m_last, place).length() >= Step * m_pixel) {
        m_last = std::accumulate(m_places.begin(), m_places.end(), QPointF()) / m_places.size();
        m_places.clear();
        m_unsent.append(toBoard(m_last));
        edit.points.append(m_unsent.last());
    }
    m_tip = toBoard(place);
    edit.points.append(m_tip);
    m_layer.document().apply(edit);

    if (edit.first + edit.points.size() >= BoardLimits::StrokePoints - 1) {
        release();
        begin(place);
    } else if (!m_sending.isActive()) {
        m_sending.start();
    }
}

void PenHand::release()
{
    m_sending.stop();
    if (m_stroke)
        m_layer.finishLine(*m_stroke);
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
    m_sent = 1;
    m_unsent.clear();
}

void PenHand::send()
{
    m_sending.stop();
    m_layer.edit(AddPoints{*m_stroke, m_sent, m_unsent + QVector<QPoint>{m_tip}});
    m_sent += m_unsent.size();
    m_unsent.clear();
}
