#pragma once

class QWidget;

// For a button that may just have come in another one's place: the second half of a double click on that one
// would press it, unseen by its user.
void ignoreDoubleClicks(QWidget *button);
