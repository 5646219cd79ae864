#pragma once

#include "boardhand.h"

#include <QLineF>

// Takes away what it touches of a line, or with the type for whole strokes all of it. A text goes as a whole,
// by a press on it: who rubs beside it wants to keep it. So does a picture, with the type for whole strokes
// only.
class EraserHand final : public BoardHand
{
public:
    using BoardHand::BoardHand;

    void press(const QPointF &place) override;
    void drag(const QPointF &place) override;
    void jump(const QPointF &place) override { m_last = place; }
    QCursor cursor() const override;

private:
    double radius() const;
    void rub(const QLineF &way);

    QPointF m_last;
};
