#pragma once

// From now on the second half of a double click presses no button or menu that has come under the mouse since
// the first half: its user hasn't seen it yet.
void guardDoubleClicks();
