#pragma once

#include "boardtoolbase.h"

#include <QObject>

// The tool chosen for the class. Every classroom board of the process follows it.
class BoardTools final : public QObject
{
    Q_OBJECT

public:
    static BoardTools *instance();

    const BoardToolBase &currentTool() const { return m_tool; }
    void setCurrentTool(const BoardToolBase &tool);

signals:
    void currentToolChanged();

private:
    BoardTools() = default;

    BoardToolBase m_tool;
};
