#pragma once

#include "boardhand.h"

#include <QLineF>

// Takes away what it touches of a line, or with the type for whole strokes all of it. A text goes as a whole.
// So does a picture, but only by a press with the type for whole strokes: who rubs out what he wrote on a
// photo wants to keep it.
class EraserHand final : public BoardHand
{
public:
    using BoardHand::BoardHand;

    void press(const QPointF &place) override;
    void drag(const QPointF &place) override;
    QCursor cursor() const override;

private:
    double radius() const;
    void rub(const QLineF &way);

    QPointF m_last;
};
