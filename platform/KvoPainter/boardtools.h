#pragma once

#include "boardtoolbase.h"

#include <QObject>
#include <QPointer>
#include <QVector>
#include <QWidget>

// The tool chosen for the class. Every classroom board of the process follows it.
//
// Some windows have one of their own. Pages to press on have none, else a press would draw on them: there the
// user takes one up by choosing it with the page in front, and has it until he works elsewhere.
class BoardTools final : public QObject
{
    Q_OBJECT

public:
    static BoardTools *instance();

    const BoardToolBase &currentTool() const { return toolOn(m_front); } // in the window in front
    const BoardToolBase &toolOn(const QWidget *widget) const; // a board, or a window around one
    void setCurrentTool(const BoardToolBase &tool); // the user's choice
    void setOwnTool(QWidget *window, const BoardToolBase &tool = BoardToolBase());
    void setUsable(bool isUsable); // a member who may not write keeps the tool for later
    bool isUsable() const { return m_isUsable; }

    void setFront(QWidget *window); // null: the class's own board
    void workOn(QWidget *window); // the user has pressed there

signals:
    void currentToolChanged();
    void toolChangedOn(const QWidget *window); // null: on all

private:
    struct OwnTool
    {
        QPointer<QWidget> window;
        BoardToolBase tool;
    };

    BoardTools() = default;
    const OwnTool *ownToolAt(const QWidget *widget) const; // null: there it is that of the class
    void tellChange(const QWidget *window);

    BoardToolBase m_tool;
    bool m_isUsable = true;
    QPointer<QWidget> m_front;
    QPointer<QWidget> m_chosenOn; // a window with a tool of its own, which has that of the class instead
    QVector<OwnTool> m_ownTools;
};
