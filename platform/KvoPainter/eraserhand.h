#pragma once

#include "boardhand.h"
#include "boarditem.h"

#include <QLineF>

// Takes away what it touches of a line, or with the type for whole strokes all of it. A text goes as a whole,
// by a press on it or by rubbing along it: who only passes it, rubs over one word, or rubs out a line over
// it, wants to keep it. A student's press is only for what he has written himself. One of several lines has
// to be rubbed over half its height. A picture goes by a press, with the type for whole strokes only.
class EraserHand final : public BoardHand
{
public:
    using BoardHand::BoardHand;

    void press(const QPointF &place) override;
    void drag(const QPointF &place) override;
    void jump(const QPointF &place) override { m_last = place; }
    void release() override;
    void cancel() override { m_mayTakeTexts = false; }
    QCursor cursor() const override;

private:
    double radius() const;
    void rub(const QLineF &way);
    bool isRubbedAlong(const BoardItem &text) const;

    QPointF m_last;
    QRectF m_way; // since the press; it may have no height
    BoardId m_pressed; // the text or picture there
    bool m_isDragged = false;
    bool m_meetsMarks = false; // that stay
    QRectF m_rubbed; // where it has taken some of a line since the press
    bool m_mayTakeTexts = false; // with the release
};
