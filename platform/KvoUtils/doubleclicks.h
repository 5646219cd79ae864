#pragma once

#include <QtGlobal>

class QPoint;
class QWidget;

// From now on the second half of a double click presses no button or menu that has come under the mouse since
// the first half, and draws on no board: its user hasn't seen them yet. After a button it does nothing there.
void guardDoubleClicks();

// For a button whose second press takes back what the first one has done, or means something else by then: a
// double click presses it once.
void ignoreDoubleClicks(QWidget *button);

// For hands that work without Qt's mouse: to be told of each of their presses, at its time as events have it.
// True: it is a second half that meets something new.
bool notePress(const QPoint &globalPos, ulong time);
