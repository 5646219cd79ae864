#pragma once

#include "boardhand.h"
#include "boarditem.h"
#include "lettersteps.h"

#include <QElapsedTimer>

#include <memory>

// Writes texts, in a text item on the board's scene; a click on an old one opens it again. Others may write
// in the same one meanwhile.
class TextHand final : public BoardHand
{
public:
    TextHand(const BoardToolBase &tool, BoardLayer &layer, QGraphicsScene &scene);
    ~TextHand() override;

    void press(const QPointF &place) override;
    void drag(const QPointF &) override { }
    void finish() override;
    void follow() override;
    bool goOnWith(const BoardToolBase &tool) override;
    bool keyPress(const QKeyEvent &event) override;
    int keyBlockCount() const override { return isEditing() ? 1 : 0; }
    bool isEditing() const override { return m_editor != nullptr; }
    QRectF cursorArea() const override;
    QCursor cursor() const override { return Qt::IBeamCursor; }
    void setSeen(bool isSeen) override;
    void pause() override;

private:
    class Editor;

    int letterSize() const;
    const BoardItem *itemFor(const QPointF &place) const; // that a press there means
    void open(const BoardItem &text);
    void write();
    bool isOutOfView(const QString &text) const;
    void refuse();
    void place(const QString &text);
    QPointF freeCorner() const;
    void change(const QString &text);
    void step(bool isAgain);
    void lose();
    void show(const BoardItem &text);
    void fill(int anchor, int position);
    void endComposing();
    double rightEdge() const;
    double lowerEdge() const;
    double boardWidth() const;
    void stayInView();

    QGraphicsScene &m_scene;
    std::unique_ptr<Editor> m_editor;
    BoardItem m_text; // as the editor has it; without an id until there is something on the board
    BoardId m_last; // letter at which the user has worked
    LetterSteps m_steps; // in this text
    QElapsedTimer m_lastWritten; // in the open one, while it showed
    double m_lowest = 0; // what showed of its board, while another one shows
    double m_width = 0; // of its board, likewise
    bool m_isShowing = false; // what others have written
    bool m_isEnding = false; // whoever has scrolled on needn't come back for the last letters
};
