#pragma once

#include <KvoPainterBase/kvopainter.h>

// The board over a web page is as wide as the page for everybody: what is drawn stays on the same spot of it,
// however large it is shown.
inline void fitBoardToPage(KvoPainterBase::KvoPainter *board, const QRect &page)
{
    constexpr int Width = 1280; // in which all members draw
    if (page.isEmpty())
        return;
    board->setLogicSize(Width, qMax(1, Width * page.height() / page.width()), true);
    board->setGeometry(page);
}
