#include "textwithkeys.h"

#include <KvoPainter/boardtoolbase.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoVnc/kvovncwidget.h>

static const char KeepsLetters[] = "keepsLetters";

QWidget *textWithKeys(QWidget *focused)
{
    if (!focused)
        return nullptr;

    // Its own widgets come and go until then.
    for (QWidget *page = focused; page; page = page->parentWidget()) {
        if (page->property(KeepsLetters).toBool())
            return page;
    }
    // What is written there only the other computer knows.
    if (const auto *desktop = qobject_cast<KvoVncWidget *>(focused))
        return desktop->operates() ? focused : nullptr;
    // Qt says so only while the board has the keys, and then not always.
    if (const auto *board = qobject_cast<KvoPainterBase::KvoPainter *>(focused)) {
        const bool isTextOpen = board->boardMode() == Board::Text && board->keyBlockCount() > 0;
        return isTextOpen ? focused : nullptr;
    }
    // Fields; web pages, while the cursor is in one of theirs; the picture of another member's page, always.
    return focused->testAttribute(Qt::WA_InputMethodEnabled) ? focused : nullptr;
}

void setKeepsLetters(QWidget *page, bool keeps)
{
    page->setProperty(KeepsLetters, keeps);
}
