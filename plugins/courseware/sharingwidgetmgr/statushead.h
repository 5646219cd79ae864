#pragma once

#include <QByteArray>

// Where the opener's uid stands in a window status, behind its numbers and texts. -1 when the bytes are none.
int openerOffset(const QByteArray &status);
