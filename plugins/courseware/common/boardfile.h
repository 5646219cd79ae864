#pragma once

#include "filekey.h"

namespace KvoPainterBase {
class KvoPainter;
}

// What the opener may do with the file decides whether the class may draw on it.
bool mayEditBoard(const FileKey &key);

// "lesson.final.pdf" is the board "lesson.final"; a name that only starts with a dot stays whole.
QByteArray boardFileName(const QString &fileName);

// Tells the board which file lies below it. False: the board can't be drawn on.
bool setBoardFile(KvoPainterBase::KvoPainter *board, const FileKey &key, bool editable);
