#pragma once

#include "boarditem.h"

#include <QCursor>
#include <QRectF>
#include <QTransform>

#include <memory>
#include <utility>

class BoardLayer;
class QGraphicsScene;
class QKeyEvent;
class QPainter;

// A tool at work on one layer. Places are in logical units.
class BoardHand
{
public:
    BoardHand(const BoardToolBase &tool, BoardLayer &layer);
    virtual ~BoardHand() = default;

    virtual void press(const QPointF &place) = 0;
    virtual void drag(const QPointF &place) = 0;
    virtual void jump(const QPointF &place) { drag(place); } // the board has gone on below it
    virtual void release() { }
    virtual void cancel() { release(); } // the press wasn't meant for the board
    virtual void finish() { } // ends what is open: another tool or layer follows, or the content scrolls
    virtual void follow() { } // others may have changed the board
    virtual void deleteSelection() { }
    virtual bool goOnWith(const BoardToolBase &) { return false; } // true: with what is open, too

    virtual bool keyPress(const QKeyEvent &) { return false; } // true: the key is used
    virtual int keyBlockCount() const { return 0; } // above 0 keys belong to the board
    virtual bool isEditing() const { return false; }
    virtual QRectF cursorArea() const { return {}; } // where the next letter comes

    // What it shows above the board, and where.
    virtual QRectF area() const { return {}; }
    virtual void paint(QPainter &) const { }
    virtual QCursor cursor() const { return Qt::CrossCursor; }

    static void tellThatMarksStay();

    bool isOn(const BoardLayer &layer) const { return &layer == &m_layer; }
    virtual void setSeen(bool) { } // while another layer shows, what is open goes on unseen
    virtual void pause() { } // others have taken the tool: what is open waits for goOnWith()

    // From the board to the screen. Whether it is another one than before.
    bool setGround(const QTransform &ground) { return std::exchange(m_ground, ground) != ground; }
    void setPixel(double size) { m_pixel = size; } // logical units in a pixel of the screen
    void setCoarse(bool on) { m_coarse = on; } // fingers
    void setMarksStay(bool on) { m_marksStay = on; } // see BoardItem::isMark()
    void setLetterScale(double scale) { m_letterScale = scale; }
    void setPageHeight(double height) { m_pageHeight = height; } // 0: nothing goes on below what shows

protected:
    double reach() const; // how far beside something still counts as on it
    bool mayTake(const BoardItem &item) const { return !m_marksStay || !item.isMark(); }
    bool isOthers(const BoardItem &item) const; // to a student, on a board of the class

    BoardToolBase m_tool;
    BoardLayer &m_layer;
    double m_pixel = 1;
    double m_letterScale = 1;
    double m_pageHeight = 0;

private:
    QTransform m_ground;
    bool m_coarse = false;
    bool m_marksStay = false;
};

// Null for the neutral tool.
std::unique_ptr<BoardHand> makeHand(const BoardToolBase &tool, BoardLayer &layer, QGraphicsScene &scene);
