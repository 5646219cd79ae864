#pragma once

#include "boardtoolbase.h"

#include <QObject>
#include <QVector>

// The tool chosen for the class. Every classroom board of the process follows it.
class BoardTools final : public QObject
{
    Q_OBJECT

public:
    static BoardTools *instance();

    const BoardToolBase &currentTool() const { return m_tool; }
    void setCurrentTool(const BoardToolBase &tool); // the user's choice

    // For a window that needs another tool than the user has chosen, or none, as web pages do. Once it
    // closes, giveBackAfter() brings back the former tool, unless the user has chosen another one since.
    void replaceFor(const QObject *window, const BoardToolBase &tool = BoardToolBase());
    void giveBackAfter(const QObject *window);

signals:
    void currentToolChanged();

private:
    struct Replaced
    {
        const QObject *window;
        BoardToolBase former;
    };

    BoardTools() = default;
    void change(const BoardToolBase &tool);

    BoardToolBase m_tool;
    QVector<Replaced> m_replaced; // the last window's comes last
};
