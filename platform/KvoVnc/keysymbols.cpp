/*
 * Turns Qt key events into X key symbols and tells which of these symbols are modifiers. A key is
 * looked up by name first, then among the function keys, and at last by the character it types.
 */
#include "keysymbols.h"

#include <rfb/keysym.h>

#include <QHash>
#include <QKeyEvent>

namespace {

constexpr quint32 AltGr = 0xFE03;
constexpr quint32 BackTab = 0xFE20;
constexpr quint32 UnicodeSymbol = 0x01000000; // plus the character

const QHash<int, quint32> &namedKeys()
{
    static const QHash<int, quint32> keys{
        {Qt::Key_Escape, XK_Escape},
        {Qt::Key_Tab, XK_Tab},
        {Qt::Key_Backtab, BackTab},
        {Qt::Key_Backspace, XK_BackSpace},
        {Qt::Key_Return, XK_Return},
        {Qt::Key_Enter, XK_KP_Enter},
        {Qt::Key_Insert, XK_Insert},
        {Qt::Key_Delete, XK_Delete},
        {Qt::Key_Pause, XK_Pause},
        {Qt::Key_Print, XK_Print},
        {Qt::Key_Home, XK_Home},
        {Qt::Key_End, XK_End},
        {Qt::Key_Left, XK_Left},
        {Qt::Key_Up, XK_Up},
        {Qt::Key_Right, XK_Right},
        {Qt::Key_Down, XK_Down},
        {Qt::Key_PageUp, XK_Page_Up},
        {Qt::Key_PageDown, XK_Page_Down},
        {Qt::Key_Shift, XK_Shift_L},
        {Qt::Key_Control, XK_Control_L},
        {Qt::Key_Alt, XK_Alt_L},
        {Qt::Key_AltGr, AltGr},
        {Qt::Key_Meta, XK_Super_L},
        {Qt::Key_Super_L, XK_Super_L},
        {Qt::Key_Super_R, XK_Super_R},
        {Qt::Key_CapsLock, XK_Caps_Lock},
        {Qt::Key_NumLock, XK_Num_Lock},
        {Qt::Key_ScrollLock, XK_Scroll_Lock},
        {Qt::Key_Menu, XK_Menu},
    };
    return keys;
}

} // namespace

quint32 keySymbolOf(const QKeyEvent &event)
{
    const int key = event.key();
    // A key that isn't in the table gives 0, and the search goes on.
    if (const quint32 symbol = namedKeys().value(key))
        return symbol;
    // Both rows are without gaps: F5 becomes XK_F1 + 4.
    if (key >= Qt::Key_F1 && key <= Qt::Key_F35)
        return XK_F1 + quint32(key - Qt::Key_F1);

    // With Ctrl the text is a control character, and the key says which letter it was.
    const QVector<uint> text = event.text().toUcs4();
    uint character = text.isEmpty() ? 0 : text.first();
    // Ctrl+C has the text 0x03, so Key_C (0x43) is taken and becomes "c", 0x63. Qt's special keys
    // lie above all Unicode characters and end as 0, no symbol.
    if (character < 0x20 || character == 0x7F)
        character = key < 0x110000 ? QChar::toLower(uint(key)) : 0;
    // Latin-1 characters are their own symbols. The euro sign, 0x20AC, becomes 0x010020AC.
    return character < 0x100 ? character : UnicodeSymbol + character;
}

Qt::KeyboardModifier modifierOf(quint32 symbol)
{
    // Keys that type something end in the default, and so does the right Super key.
    switch (symbol) {
    case XK_Shift_L:
        return Qt::ShiftModifier;
    case XK_Control_L:
        return Qt::ControlModifier;
    case XK_Alt_L:
        return Qt::AltModifier;
    case XK_Super_L:
        return Qt::MetaModifier;
    default:
        return Qt::NoModifier;
    }
}
