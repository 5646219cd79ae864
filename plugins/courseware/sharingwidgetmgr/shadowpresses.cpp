#include "shadowpresses.h"

#include "sharingwidget/sharingwidget.h"
#include "windowstack.h"

#include <KvoPainter/boardtools.h>
#include <KvoTouchSupport/kvotouch.h>

#include <QApplication>
#include <QMouseEvent>

ShadowPresses::ShadowPresses(const WindowStack &windows)
    : m_windows(windows)
{
    KvoTouch::instance(); // its filter comes after this one, too
    qApp->installEventFilter(this);
}

// Before Qt looks for the widget under the pointer.
bool ShadowPresses::eventFilter(QObject *watched, QEvent *event)
{
    const QEvent::Type type = event->type();
    const bool isMouse = type == QEvent::MouseButtonPress || type == QEvent::MouseMove;
    if ((!isMouse && type != QEvent::TouchBegin) || !watched->isWindowType())
        return false;
    if (type == QEvent::TouchBegin)
        letThrough(static_cast<QTouchEvent *>(event)->touchPoints().constFirst().screenPos().toPoint());
    else
        letThrough(static_cast<QMouseEvent *>(event)->globalPos());
    return false;
}

void ShadowPresses::letThrough(const QPoint &globalPos) const
{
    constexpr QMargins Grip(5, 2, 5, 5); // pixels; above lies the name of the window behind
    // With a pen the class's board is meant, too.
    bool isMeantBelow = BoardTools::instance()->currentTool().mode != Board::Neutral;
    for (SharingWidget *window : m_windows.windows()) {
        const QPoint place = window->mapFromGlobal(globalPos);
        const QRect frame = window->rect().marginsRemoved(window->shadowMargin()).marginsAdded(Grip);
        const bool isOnShadow = window->rect().contains(place) && !frame.contains(place);
        window->setAttribute(Qt::WA_TransparentForMouseEvents, isOnShadow && isMeantBelow);
        isMeantBelow |= window->isVisible() && frame.contains(place);
    }
}
