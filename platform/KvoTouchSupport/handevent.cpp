/*
 * Carries one hand's step to a board, under an event type registered once.
 */
#include "handevent.h"

HandEvent::HandEvent(int hand, Step step, const QPoint &place)
    : QEvent(eventType())
    , hand(hand)
    , step(step)
    , place(place)
{ }

QEvent::Type HandEvent::eventType()
{
    static const int type = registerEventType();
    return Type(type);
}
