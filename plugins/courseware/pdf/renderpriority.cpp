/*
 * Holds one process-wide set of views and emits noPageWanted() when the last one leaves.
 */
#include "renderpriority.h"

RenderPriority *RenderPriority::instance()
{
    static RenderPriority priority;
    return &priority;
}

void RenderPriority::setPageWanted(const QObject *view, bool wanted)
{
    if (wanted)
        m_views.insert(view);
    else if (m_views.remove(view) && m_views.isEmpty())
        emit noPageWanted();
}
