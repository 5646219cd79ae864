#pragma once

#include <QtGlobal>

class QPoint;

// From now on the second half of a double click presses no button or menu that has come under the mouse since
// the first half: its user hasn't seen it yet.
void guardDoubleClicks();

// Whether a press is such a second half, for hands that work without Qt's mouse. It has to be told of each of
// their presses, at its time as events have it.
bool pressesUnseen(const QPoint &globalPos, ulong time);
