#pragma once

#include <QEvent>
#include <QPoint>

class QWidget;
class QWindow;

// What hands at a big board touch. Places are global.

// Fingers that are as close belong to one hand, or it lies on the board.
bool areOfOneHand(const QPoint &one, const QPoint &other);

bool isFarFrom(const QPoint &start, const QPoint &place); // farther than a finger goes in a click

QWidget *targetAt(const QPoint &place); // the button or the board there, else whatever it is
bool isBoard(const QWidget *widget); // false: null, too

bool hearsOfReleases(const QWindow *window); // false: it has closed, or a box has opened over it

// Later: it may ask its user something. And a window that is dragged has followed the last step by then.
void sendMouse(QWidget *target, QEvent::Type type, const QPoint &place);
