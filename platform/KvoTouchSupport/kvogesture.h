#pragma once

#include "severalhands.h"

#include <QLineF>
#include <QPointer>
#include <QScroller>
#include <QWidget>

class QAbstractScrollArea;
class QTouchEvent;

// Two-finger gestures. A widget takes part once it has grabbed them; of nested widgets the innermost that
// wants the gesture gets it, if both fingers are on it and none is at work already. Fingers that move apart
// or together scale, else they scroll or swipe; where nobody wants that, moving both fingers pans the widget
// that can be scaled.
class KvoGesture final : public QObject
{
    Q_OBJECT

public:
    enum Type {
        Press = 1, // a finger works as the mouse, which Qt sees to
        ManyHands = 2, // gets a HandEvent of who works on it while another one has the mouse
        DrawnTogether = 4, // of a page: fingers that lie apart on it are of several people
        TwoFingerScroll = 16, // of a scroll area's viewport, while one finger draws
        ScaleContent = 32, // as Scale, of a widget that scales what it shows
        FingerScroll = 128, // of a scroll area's viewport
        HorizontalSwipe = 512,
        VerticalSwipe = 1024,
        Scale = 16384,
        AllFingers = 0x400000, // of a page that has gestures of its own: nothing around it gets any
    };

    static KvoGesture *instance();

    // Harmless when done twice.
    static void grab(QWidget *widget, Type type, QWidget * = nullptr);
    static void ungrab(QWidget *widget, Type type);
    static bool takesManyHands(const QWidget *widget);

    // Scrolling a viewport by one finger, or by dragging with the mouse.
    static void grabScroller(QWidget *viewport, bool byTouch);
    static void grabScrollAreaScroller(QAbstractScrollArea *area);

    bool goesOnWriting(const QPoint &globalPos) const { return m_hands.goesOnWriting(globalPos); }
    void letLinesEnd() { m_hands.letLinesEnd(); }
    QPoint centre() const { return m_centre; } // of the fingers, global

signals:
    void begun(); // what the first finger has begun as the mouse is void

    // distance: since the fingers came down; movement: since the last signal. Pixels along the orientation.
    void swipeStart(QObject *target, Qt::Orientation orientation, int distance, int movement);
    void swipeUpdate(QObject *target, Qt::Orientation orientation, int distance, int movement);
    void swipeFinished(QObject *target, Qt::Orientation orientation, int distance, int movement);

    void scaleAboutToStart(QObject *target);
    void scalePanned(QObject *target, const QPoint &delta);
    void scaleUpdated(QObject *target, double scaleH, double scaleV); // against the current size
    void scaleEnded(QObject *target);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    // Ignored: until all fingers are up.
    enum State { Idle, Undecided, Ignored, Scaling, Scrolling, Swiping };

    KvoGesture();

    bool follow(QObject *window, const QTouchEvent &touch);
    void begin(const QLineF &fingers, bool isOneAtWork);
    void decide(const QLineF &fingers);
    bool decideMove(const QPoint &move);
    void update(const QLineF &fingers);
    void finish();
    void scroll(QScroller::Input input);

    State m_state = Idle;
    SeveralHands m_hands;
    QPointer<QWidget> m_touched; // under the fingers when they came down
    QPointer<QWidget> m_target;
    Qt::Orientation m_orientation = Qt::Horizontal;
    QVector<int> m_ids; // of the two fingers: others may be of somebody else
    QVector<QPoint> m_fingers; // while they are in a gesture, or may be
    QLineF m_start; // from finger to finger, global pixels
    QPoint m_centre; // as last reported
    double m_length = 0; // as last reported
};
