#include "boardtools.h"

#include <algorithm>

BoardTools *BoardTools::instance()
{
    static BoardTools tools;
    return &tools;
}

void BoardTools::setCurrentTool(const BoardToolBase &tool)
{
    m_replaced.clear();
    change(tool);
}

void BoardTools::replaceFor(const QObject *window, const BoardToolBase &tool)
{
    const bool isKnown = std::any_of(m_replaced.cbegin(), m_replaced.cend(),
        [window](const Replaced &replaced) { return replaced.window == window; });
    if (!isKnown)
        m_replaced.append({window, m_tool});
    change(tool);
}

void BoardTools::giveBackAfter(const QObject *window)
{
    const auto found = std::find_if(m_replaced.begin(), m_replaced.end(),
        [window](const Replaced &replaced) { return replaced.window == window; });
    if (found == m_replaced.end())
        return;
    const BoardToolBase former = found->former;
    const auto next = m_replaced.erase(found);
    if (next == m_replaced.end())
        change(former);
    else
        next->former = former;
}

void BoardTools::change(const BoardToolBase &tool)
{
    m_tool = tool;
    emit currentToolChanged();
}
