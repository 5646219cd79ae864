#pragma once

#include <QByteArray>

// A page with nothing but an editor's scripts; the script finds the text in "text". It may hold no back
// quotes, backslashes or "${".
QByteArray plainEditorPage(const QByteArray &text, const char *script);
