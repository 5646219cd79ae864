/*
 * Asks the handler about events of the chosen types; others go on to the watched object without a
 * call to it.
 */
#include "customedeventfilter.h"

#include <QEvent>

CustomedEventFilter::CustomedEventFilter(QObject *watched, Handler handler, QSet<int> types, QObject *parent)
    : QObject(parent)
    , m_handler(std::move(handler))
    , m_types(std::move(types))
{
    watched->installEventFilter(this);
}

bool CustomedEventFilter::eventFilter(QObject *watched, QEvent *event)
{
    return m_types.contains(event->type()) && m_handler(watched, event);
}
