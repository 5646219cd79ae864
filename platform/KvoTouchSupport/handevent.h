#pragma once

#include <QEvent>
#include <QPoint>

// What one of several hands does to a widget that has grabbed KvoGesture::ManyHands.
class HandEvent final : public QEvent
{
public:
    enum Step { Press, Move, Release, Cancel }; // Cancel: the press wasn't meant
    static constexpr int First = -2; // the hand that has the mouse: only to cancel what it has begun

    HandEvent(int hand, Step step, const QPoint &place);

    static Type eventType();

    const int hand; // the same from press to release
    const Step step;
    const QPoint place; // global
};
