#pragma once

#include "boardedit.h"

// Several write in one text at once, and all come to the same one, whatever they hear of first. The letters
// that it was placed with have the names that follow its own.

QVector<BoardLetter> lettersOf(const BoardItem &text); // behind a first one that never shows

// Changes nothing the second time, nor where it lacks the letter behind which the new ones come.
void change(BoardItem &text, const ChangeText &edit);

// What makes the text read so; without time, size and colour. Of equal letters beside each other those count
// that are before the cursor. Behind the last one that was written there it goes on also when others have
// taken that out: they may bring it back.
ChangeText changeTo(
    const QString &wanted, const BoardItem &text, int cursor = 0, const BoardId &last = BoardId());

void takeOut(ChangeText &edit, const BoardId &letter); // those before it first

// Where a cursor stands after others have written: still behind the same letter.
int placeIn(const BoardItem &text, const BoardItem &before, int place);
int placeBehind(const BoardId &letter, const BoardItem &text);
