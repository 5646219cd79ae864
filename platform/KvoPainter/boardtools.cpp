#include "boardtools.h"

BoardTools *BoardTools::instance()
{
    static BoardTools tools;
    return &tools;
}

void BoardTools::setCurrentTool(const BoardToolBase &tool)
{
    m_tool = tool;
    emit currentToolChanged();
}
