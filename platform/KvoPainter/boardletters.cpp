/*
 * Merges edits of one text that reach each board in a different order. A text is a list of letters
 * with lasting names, and a removed letter is only marked as gone, so later edits can still refer
 * to it. changeTo() expresses the difference between two readings in these names, change() applies
 * it to the list and rebuilds the string from what still shows. Cursors are carried over by the
 * name of the letter before them.
 */
#include "boardletters.h"

#include <algorithm>

QVector<BoardLetter> lettersOf(const BoardItem &text)
{
    if (!text.letters.isEmpty())
        return text.letters;
    // The gone letter in front bears the text's own name, so that there is something to write
    // behind at the very start. A text with clock 7 that reads "ab" gives 7 (gone), 8 for a, 9 for
    // b.
    QVector<BoardLetter> letters{{text.id, {}, true}};
    letters.reserve(text.text.size() + 1);
    BoardId id = text.id;
    for (const QChar letter : text.text) {
        ++id.clock;
        letters.append({id, letter, false});
    }
    return letters;
}

namespace {

// Many at once: there may be thousands.
void insert(QVector<BoardLetter> &letters, int place, BoardId first, const QString &text)
{
    auto letter = letters.insert(letters.begin() + place, text.size(), BoardLetter());
    for (const QChar each : text) {
        *letter++ = {first, each, false};
        ++first.clock;
    }
}

void remove(QVector<BoardLetter> &letters, int from, const QVector<ChangeText::Run> &gone)
{
    // There is just one pass, so the runs must come in the order of the letters. Those already
    // gone still match, so a repeated edit does no harm.
    auto letter = letters.begin() + from;
    for (ChangeText::Run run : gone) {
        for (; run.count > 0 && letter != letters.end(); ++letter) { // others may have written between them
            if (letter->id == run.first) {
                letter->isGone = true;
                ++run.first.clock;
                --run.count;
            }
        }
    }
}

void changeLetters(BoardItem &text, const ChangeText &edit)
{
    text.letters = lettersOf(text);
    QVector<BoardLetter> &letters = text.letters;
    const auto before = std::find_if(letters.begin(), letters.end(),
        [&edit](const BoardLetter &letter) { return letter.id == edit.before; });
    if (before == letters.end())
        return;

    // What others have written there later comes first. So all have the same order.
    const auto place = std::find_if(
        before + 1, letters.end(), [&edit](const BoardLetter &letter) { return !(edit.time < letter.id); });
    // If 30 already stands behind the same letter, 20 passes it; if 20 does, 30 stops before it:
    // both ways give 30, 20. An edit that comes twice stops at its own first letter.
    const bool isThere = place != letters.end() && place->id == edit.time;
    const int from = int(before - letters.begin()) + 1;
    if (!isThere)
        insert(letters, int(place - letters.begin()), edit.time, edit.text);
    remove(letters, from, edit.gone);

    text.text.resize(qMin(letters.size(), BoardLimits::TextLength));
    QChar *const first = text.text.data();
    QChar *next = first;
    for (auto letter = letters.constBegin(); letter != letters.constEnd(); ++letter) {
        if (!letter->isGone && next != text.text.cend())
            *next++ = letter->letter;
    }
    text.text.resize(int(next - first));
}

} // namespace

void change(BoardItem &text, const ChangeText &edit)
{
    if (!edit.text.isEmpty() || !edit.gone.isEmpty())
        changeLetters(text, edit);
    // An older edit that comes late still brings its letters, but not its size and colour.
    if (text.changed < edit.time) {
        text.changed = edit.time;
        text.size = edit.size;
        text.color = edit.color;
    }
}

void takeOut(ChangeText &edit, const BoardId &letter)
{
    const ChangeText::Run last = edit.gone.isEmpty() ? ChangeText::Run{{}, 0} : edit.gone.last();
    if (letter == BoardId{last.first.clock + last.count, last.first.author})
        ++edit.gone.last().count;
    else
        edit.gone.append({letter, 1});
}

ChangeText changeTo(const QString &wanted, const BoardItem &text, int cursor, const BoardId &last)
{
    const QString &old = text.text;
    const int most = qMin(old.size(), wanted.size());
    // When "abc" becomes "axc" with the cursor at 2, one letter lies behind it, so rest and begin
    // are both 1: x goes behind a, and b is taken out.
    const int behind = qBound(0, wanted.size() - cursor, most);
    int rest = int(std::mismatch(old.rbegin(), old.rbegin() + behind, wanted.rbegin()).first - old.rbegin());
    // Where only half of a surrogate pair is equal, the whole pair is replaced.
    if (rest > 0 && old.at(old.size() - rest).isLowSurrogate())
        --rest;
    int begin
        = int(std::mismatch(old.begin(), old.begin() + (most - rest), wanted.begin()).first - old.begin());
    if (begin > 0 && old.at(begin - 1).isHighSurrogate())
        --begin;

    ChangeText edit;
    edit.id = text.id;
    edit.before = text.id;
    edit.text = wanted.mid(begin, wanted.size() - rest - begin);
    int place = 0;
    for (const BoardLetter &letter : lettersOf(text)) {
        if (letter.isGone && letter.id == last && place == begin)
            edit.before = last;
        if (letter.isGone)
            continue;
        if (place == old.size() - rest)
            break;
        if (place++ < begin)
            edit.before = letter.id;
        else
            takeOut(edit, letter.id);
    }
    return edit;
}

int placeIn(const BoardItem &text, const BoardItem &before, int place)
{
    BoardId last = before.id;
    for (const BoardLetter &letter : lettersOf(before)) {
        if (!letter.isGone && place-- > 0)
            last = letter.id;
    }
    return placeBehind(last, text);
}

int placeBehind(const BoardId &last, const BoardItem &text)
{
    int shown = 0;
    for (const BoardLetter &letter : lettersOf(text)) {
        shown += letter.isGone ? 0 : 1;
        // A gone letter ends the count too, so the cursor stays at its place. If the name isn't
        // found, the result is the end of the text.
        if (letter.id == last)
            break;
    }
    return shown;
}
