#pragma once

#include "firsthand.h"
#include "furtherhand.h"
#include "lastwriter.h"
#include "waitingbox.h"

#include <map>
#include <set>

class QMouseEvent;
class QTouchEvent;

// People who write, press buttons and move windows at a big board at the same time. Here it is told apart
// which hand does something, and whether it may.
class SeveralHands final
{
public:
    bool takeMouse(QWindow *window, const QMouseEvent &event); // true: Qt needn't know
    // Qt makes the same mouse of a tablet pen as of a finger.
    void setMouseFromPen(bool isFromPen) { m_isMouseFromPen = isFromPen; }
    // gesture: its fingers. Until it is decided they may also be a palm.
    void takeFingers(const QTouchEvent &event, const QVector<QPoint> &gesture, bool isDecided);

    const FirstHand &first() const { return m_first; }
    // A press that goes on with what is being written at this place. It closes nothing that somebody else has
    // opened beside it.
    bool goesOnWriting(const QPoint &globalPos) const { return m_writer.goesOnAt(globalPos); }
    void letLinesEnd(); // before a box opens
    static bool drawApart(const QPoint &one, const QPoint &other); // two people, who have just begun

private:
    void cancelFingers();
    void press(int id, QWindow *window, const QPoint &place, ulong time);
    void move(int id, const QPoint &place);
    void release(int id);
    void releaseLost(const QWindow *begun);
    void beginBesidePalm(FurtherHand &hand);
    void tell(FurtherHand &hand, HandEvent::Step step);
    void followPages(const QTouchEvent &event);
    bool isOneDrawing() const;
    bool isWrittenIn(QWidget *dragged) const;

    LastWriter m_writer;
    FirstHand m_first{m_writer};
    std::map<int, FurtherHand> m_further;
    std::set<int> m_inPages; // fingers that draw there
    WaitingBox m_box;
    bool m_isMouseFromPen = false;
};
