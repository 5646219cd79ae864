#pragma once

#include "boardhand.h"
#include "boarditem.h"

#include <QGraphicsTextItem>
#include <QTimer>

#include <memory>

// Writes texts, in a text item on the board's scene; a click on an old one opens it again.
class TextHand final : public BoardHand
{
public:
    TextHand(const BoardToolBase &tool, BoardLayer &layer, QGraphicsScene &scene);
    ~TextHand() override;

    void press(const QPointF &place) override;
    void drag(const QPointF &) override { }
    void finish() override;
    void keep() override;
    bool goOnWith(const BoardToolBase &tool) override;
    bool keyPress(const QKeyEvent &event) override;
    int keyBlockCount() const override { return isEditing() ? 1 : 0; }
    bool isEditing() const override { return m_editor != nullptr; }
    bool hasChanges() const override;
    QRectF cursorArea() const override;
    QCursor cursor() const override { return Qt::IBeamCursor; }

private:
    double rightEdge() const;
    void stayInView();
    void open(const BoardItem &item);
    bool isReplaced() const;
    void followOthers();
    QString composed() const;
    void endComposing();
    QRgb color() const;
    int size() const;
    QString written() const; // empty: nothing that shows

    QGraphicsScene &m_scene;
    std::unique_ptr<QGraphicsTextItem> m_editor;
    BoardItem m_edited; // as the board has it
    double m_highest = 0; // of what all see with its beginning
    double m_lowest = 0;
    int m_lift = 0; // how far the text has moved up since the board has it
    QTimer m_keeping; // from the first letter that the board lacks
    bool m_isEnding = false; // whoever has scrolled on needn't come back for the last letters
};
