#pragma once

#include <KvoPainterBase/kvopainter.h>

constexpr int ClassroomWidth = 1280; // in which all members draw

// The board over a web page is as wide as the page for everybody: what is drawn stays on the same spot of it,
// however large it is shown.
inline void fitBoardToPage(KvoPainterBase::KvoPainter *board, const QRect &page, int width = ClassroomWidth)
{
    if (page.isEmpty() || width <= 0)
        return;
    board->setLogicSize(width, qMax(1, width * page.height() / page.width()), true);
    board->setGeometry(page);
}
