/*
 * Finds what a hand touches, and sends widgets the mouse events made for it. targetAt() climbs
 * from the innermost widget to a button or a board, and sendMouse() queues its event, so callers
 * go on before the target has seen it.
 */
#include "handtarget.h"

#include "kvogesture.h"

#include <LessonRoom/decoration.h>

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>
#include <QScreen>
#include <QStyleHints>
#include <QWindow>

namespace {

void takeFocus(QWidget *pressed)
{
    while (pressed && !(pressed->focusPolicy() & Qt::ClickFocus))
        pressed = pressed->parentWidget();
    if (pressed)
        pressed->setFocus(Qt::MouseFocusReason);
}

} // namespace

bool areOfOneHand(const QPoint &one, const QPoint &other)
{
    if (!Decoration::isElectronicMode())
        return true; // one user sits there
    // On a screen 1920 wide this is 192: offsets of 100 and 91 make 191, one hand; 100 and 92 make
    // two.
    const int breadth = QGuiApplication::primaryScreen()->geometry().width() / 10;
    return (one - other).manhattanLength() < breadth;
}

bool isFarFrom(const QPoint &start, const QPoint &place)
{
    return (place - start).manhattanLength() >= qApp->styleHints()->startDragDistance();
}

QWidget *targetAt(const QPoint &place)
{
    QWidget *const touched = QApplication::widgetAt(place);
    QWidget *target = touched;
    while (target && !qobject_cast<QAbstractButton *>(target) && !isBoard(target))
        target = target->parentWidget();
    return target ? target : touched;
}

bool isBoard(const QWidget *widget)
{
    return widget && KvoGesture::takesManyHands(widget);
}

bool hearsOfReleases(const QWindow *window)
{
    const QWindow *box = QGuiApplication::modalWindow();
    return window && window->isVisible() && (!box || box == window);
}

void sendMouse(QWidget *target, QEvent::Type type, const QPoint &place)
{
    // Copies its values, as it runs after the return. With target as the context, Qt drops the
    // call if target is destroyed first.
    const auto send = [=] {
        if (type == QEvent::MouseButtonPress)
            takeFocus(target);
        // A move names no button as its cause, and after a release none is held down.
        QMouseEvent event(type, target->mapFromGlobal(place), target->window()->mapFromGlobal(place), place,
            type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
            type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier,
            Qt::MouseEventSynthesizedByQt);
        QCoreApplication::sendEvent(target, &event);
    };
    QMetaObject::invokeMethod(target, send, Qt::QueuedConnection);
}
