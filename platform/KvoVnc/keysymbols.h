#pragma once

#include <QtGlobal>

class QKeyEvent;

// The symbol that X servers, and so the VNC protocol, have for a pressed key. 0: none.
quint32 keySymbolOf(const QKeyEvent &event);
