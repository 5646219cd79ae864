#pragma once

#include "boardhand.h"
#include "boarditem.h"

#include <QLineF>

#include <optional>

// Takes away what it touches of a line, or with the type for whole strokes all of it. A text goes as a whole,
// by a press on it that takes no line: who rubs beside it, or a line from it, wants to keep it. A text of
// many lines has to be rubbed over half its height. A picture goes by a press, with the type for whole
// strokes only.
class EraserHand final : public BoardHand
{
public:
    using BoardHand::BoardHand;

    void press(const QPointF &place) override;
    void drag(const QPointF &place) override;
    void jump(const QPointF &place) override { m_last = place; }
    void release() override;
    void cancel() override { m_pressed.reset(); }
    QCursor cursor() const override;

private:
    double radius() const;
    bool rub(const QLineF &way); // false: no line was there

    QPointF m_last;
    double m_top = 0; // of the way since the press
    double m_bottom = 0;
    bool m_hasExplained = false; // why a text of many lines stays
    std::optional<BoardId> m_pressed; // a text or picture, which goes with the release
};
