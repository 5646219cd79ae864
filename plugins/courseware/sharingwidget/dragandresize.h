#pragma once

#include "windowsurroundings.h"

#include <QObject>
#include <QPoint>
#include <QRect>

class QMouseEvent;
class ResizeHandler;
class SharingWidget;

// What hands do to a window's place: dragging it, pulling at its frame, and two fingers. The window follows
// at once, the other members see it where the hand has left it.
class DragAndResize final : public QObject
{
    Q_OBJECT

public:
    enum MoveState { Idle, Dragging, PressedOnFrame };

    explicit DragAndResize(SharingWidget *window);

    MoveState moveState() const { return m_moveState; }
    bool isOnFrame(const QPoint &pos) const;
    void updateResizeEnabled(); // who may resize the window has changed
    void setValidArea(const QRect &area);

    void stopMove(); // where the window is
    void abandon(); // back to where the others see the window
    void giveWay() { m_hasMoved = false; } // another member has moved it: that counts unless the hand goes on

    // --- Two fingers

    void onScaleAboutToStart();
    void onScalePanned(const QPoint &delta);
    void onScaleUpdated(double scaleH, double scaleV);
    void onScaleEnded();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool mayMove() const;
    void arrive();
    void begin();

    void onPressed(const QMouseEvent &event);
    void onMoved(const QMouseEvent &event);
    void dragTo(const QPoint &cursor); // in the parent's coordinates
    void take();
    void finishDrag();
    void finishResize(const QRect &newRect, const QRect &oldRect, bool isGesture);

    void initScaleGesture();
    bool isScaling() const;
    QRect getValidScaleArea() const;

    const SurroundingsPointer m_surroundings;
    SharingWidget *const m_window;
    ResizeHandler *const m_resizeHandler;
    MoveState m_moveState = Idle;
    bool m_hasMoved = false; // the hand, since it came or gave way
    QRect m_startGeometry; // when the hand came
    QPoint m_pressPos;
    QRect m_scaleStartGeometry; // null: no pinch may run
};
