#pragma once

#include <QFlags>
#include <QSize>

// How a new window comes into the class: what the manager does for it once it is open.
struct NewWindow
{
    enum Wish {
        MinimumSize = 0x1, // its smallest size holds from the start
        AtCursor = 0x2, // in an electronic classroom it opens where the hand is
        DragTip = 0x4,
        FirstStatus = 0x8, // else the window sends it itself, when it is ready
        Courseware = MinimumSize | DragTip | FirstStatus, // what most files want
        Tool = MinimumSize | AtCursor,
    };
    Q_DECLARE_FLAGS(Wishes, Wish)

    QSize size; // of the content, in reference units; invalid: the window gives itself one
    Wishes wishes = Courseware;
};

Q_DECLARE_OPERATORS_FOR_FLAGS(NewWindow::Wishes)
