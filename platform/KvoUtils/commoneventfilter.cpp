/*
 * Compares an event's type before it calls the test, which can therefore cast to the class of that
 * type.
 */
#include "commoneventfilter.h"

CommonEventFilter::CommonEventFilter(
    QObject *parent, QEvent::Type type, std::function<bool(QEvent *)> accepts)
    : QObject(parent)
    , m_type(type)
    , m_accepts(std::move(accepts))
{ }

bool CommonEventFilter::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == m_type && m_accepts(event))
        emit eventTriggred(watched);
    return false;
}
