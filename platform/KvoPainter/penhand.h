#pragma once

#include "boardhand.h"
#include "boarditem.h"

#include <QTimer>

#include <optional>

// Draws lines and shapes. The others see them grow.
class PenHand final : public BoardHand
{
public:
    PenHand(const BoardToolBase &tool, BoardLayer &layer);

    void press(const QPointF &place) override;
    void drag(const QPointF &place) override;
    void jump(const QPointF &place) override;
    void release() override;
    void cancel() override;
    void finish() override { release(); }

private:
    void begin(const QPointF &place);
    void send();

    const bool m_isShape;
    std::optional<BoardId> m_stroke;

    // The line runs through the middle of every few places of the mouse, which only knows whole pixels, and
    // ends in the last one. So it is smooth and yet under the pen.
    QVector<QPointF> m_places; // since the last point
    QPointF m_last;
    QVector<QPoint> m_points; // after the first one
    std::optional<QPoint> m_tip; // once it is a line

    int m_sent = 0; // of the points: the others have them for good
    QTimer m_sending;
};
