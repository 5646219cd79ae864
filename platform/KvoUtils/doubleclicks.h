#pragma once

#include <QtGlobal>

class QPoint;
class QWidget;

// From now on the second half of a double click presses no button or menu that has come under the mouse since
// the first half: its user hasn't seen it yet.
void guardDoubleClicks();

// For a button whose second press takes back what the first one has done, or means something else by then: a
// double click presses it once.
void ignoreDoubleClicks(QWidget *button);

// Whether a press is a second half that meets something new, for hands that work without Qt's mouse. It has
// to be told of each of their presses, at its time as events have it.
bool pressesUnseen(const QPoint &globalPos, ulong time);
