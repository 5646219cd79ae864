/*
 * Decides which tool applies in which window. A window listed in m_ownTools uses its own, unless
 * it is m_chosenOn; elsewhere the class's tool applies, or a neutral one while that isn't usable.
 * Choosing a tool with such a window in front sets m_chosenOn, and working in another window
 * clears it.
 */
#include "boardtools.h"

#include <algorithm>
#include <utility>

BoardTools *BoardTools::instance()
{
    static BoardTools tools;
    return &tools;
}

const BoardTools::OwnTool *BoardTools::ownToolAt(const QWidget *widget) const
{
    const auto isAround = [widget](const OwnTool &own) {
        return own.window && (own.window == widget || own.window->isAncestorOf(widget));
    };
    const auto found = std::find_if(m_ownTools.cbegin(), m_ownTools.cend(), isAround);
    return found == m_ownTools.cend() ? nullptr : &*found;
}

const BoardToolBase &BoardTools::toolOn(const QWidget *widget) const
{
    static const BoardToolBase none;
    const OwnTool *own = ownToolAt(widget);
    if (own && own->window != m_chosenOn)
        return own->tool;
    return m_isUsable ? m_tool : none;
}

void BoardTools::setCurrentTool(const BoardToolBase &tool)
{
    m_tool = tool;
    // Choosing the neutral tool hands the window in front its own tool back.
    m_chosenOn = tool.mode != Board::Neutral && ownToolAt(m_front) ? m_front : nullptr;
    tellChange(nullptr);
}

void BoardTools::setOwnTool(QWidget *window, const BoardToolBase &tool)
{
    // Entries of windows destroyed since go along with the one replaced.
    const auto isOver = [window](const OwnTool &own) { return !own.window || own.window == window; };
    m_ownTools.erase(std::remove_if(m_ownTools.begin(), m_ownTools.end(), isOver), m_ownTools.end());
    m_ownTools.append({window, tool});
    if (m_chosenOn == window)
        m_chosenOn.clear();
    tellChange(window);
}

void BoardTools::setUsable(bool isUsable)
{
    if (std::exchange(m_isUsable, isUsable) != isUsable)
        tellChange(nullptr);
}

void BoardTools::setFront(QWidget *window)
{
    if (window == m_front)
        return;
    m_front = window;
    emit currentToolChanged();
}

void BoardTools::workOn(QWidget *window)
{
    // The exchange empties m_chosenOn before the signal goes out, so whoever asks toolOn in
    // response already gets the window's own tool.
    if (m_chosenOn && m_chosenOn != window)
        emit toolChangedOn(std::exchange(m_chosenOn, nullptr));
    setFront(window);
}

void BoardTools::tellChange(const QWidget *window)
{
    emit toolChangedOn(window);
    emit currentToolChanged();
}
