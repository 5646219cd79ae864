#pragma once

#include <qnamespace.h>

class QKeyEvent;

// The symbol that X servers, and so the VNC protocol, have for a pressed key. 0: none.
quint32 keySymbolOf(const QKeyEvent &event);

// What holding its key means. Not of AltGr, which types characters.
Qt::KeyboardModifier modifierOf(quint32 symbol);
