#pragma once

#include "boardedit.h"
#include "boardhand.h"

#include <QPointer>
#include <QPolygonF>

class KvoMessageBox;

// Selects with a frame or a lasso what lies at least half inside, or what is clicked; moves and deletes it.
class SelectionHand final : public BoardHand
{
public:
    SelectionHand(const BoardToolBase &tool, BoardLayer &layer, const QGraphicsScene &scene);
    ~SelectionHand() override;

    void press(const QPointF &place) override;
    void drag(const QPointF &place) override;
    void release() override;
    void finish() override;
    void deleteSelection() override;
    bool keyPress(const QKeyEvent &event) override;
    int keyBlockCount() const override { return selection().size(); }

    QRectF area() const override;
    void paint(QPainter &painter) const override;
    QCursor cursor() const override { return Qt::ArrowCursor; }

private:
    QVector<const BoardItem *> selection() const; // without what others have removed
    bool mustAsk() const; // before it is deleted
    void remove();
    QRectF frame() const;
    QRectF deleteButton() const; // beside a corner of the frame: a press inside moves what is there
    bool isWrittenOn(const BoardItem &item) const; // a picture
    void select(const QPolygonF &outline);
    void move(const QPoint &distance); // in the document's own units
    void bringBack();

    const QGraphicsScene &m_scene;
    QVector<BoardId> m_selected;
    QPolygonF m_outline; // while it is drawn
    QPointF m_last;
    MoveItems m_move; // while it lasts
    QPointer<KvoMessageBox> m_question;
};
