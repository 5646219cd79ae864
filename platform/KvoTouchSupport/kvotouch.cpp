#include "kvotouch.h"

#include "kvogesture.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QWindow>

KvoTouch *KvoTouch::instance()
{
    static QPointer<KvoTouch> touch;
    if (!touch)
        touch = new KvoTouch;
    return touch;
}

KvoTouch::KvoTouch()
    : QObject(QCoreApplication::instance())
{
    parent()->installEventFilter(this);
}

void KvoTouch::tellPress(QWindow *window, const QPoint &globalPos, bool byTouch)
{
    const bool goesOnWriting = KvoGesture::instance()->goesOnWriting(globalPos);
    emit mousePressed(window, globalPos, byTouch);
    if (!goesOnWriting)
        emit turnedAway(window, globalPos);
}

bool KvoTouch::eventFilter(QObject *watched, QEvent *event)
{
    // Each press passes here once with its window, and again with every widget that it is offered to. Of
    // other events some come from objects that are only being made.
    const bool isPress = event->type() == QEvent::TouchBegin || event->type() == QEvent::TabletPress
        || event->type() == QEvent::MouseButtonPress;
    if (!isPress || !watched->isWindowType())
        return false;

    auto *window = static_cast<QWindow *>(watched);
    if (event->type() == QEvent::TouchBegin) {
        const QPoint pos
            = static_cast<QTouchEvent *>(event)->touchPoints().constFirst().screenPos().toPoint();
        emit touchBegin(pos);
        tellPress(window, pos, true);
    } else if (event->type() == QEvent::TabletPress) {
        tellPress(window, static_cast<QTabletEvent *>(event)->globalPos(), false);
    } else {
        const auto *press = static_cast<QMouseEvent *>(event);
        if (press->source() != Qt::MouseEventSynthesizedByQt) // that one was a touch or a pen
            tellPress(window, press->globalPos(), false);
    }
    return false;
}
