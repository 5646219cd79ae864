/*
 * Compares boards and recovers what one has lost. missingOn replays a file's edits into a
 * document, maps the items the board lacks onto its page with Turn, and returns the edits that
 * make them, followed by corrections for texts that are newer in the file. fingerprintOf hashes
 * such edits after renumbering the items. amountOn and bringBack both measure items with add, so
 * they go by the same measure.
 */
#include "boardmerge.h"

#include "boarddocument.h"
#include "boardletters.h"
#include "boardpainting.h"
#include "boardsnapshot.h"
#include "edbfile.h"

#include <QCryptographicHash>
#include <QTransform>

namespace {

// From one page of the picture to the other.
class Turn
{
public:
    // The transform applies from the last call to the first: a point is taken relative to the
    // middle of the file's page, scaled, rotated, and set down around the middle of the board's.
    // After a quarter turn the file's height lies across: a 1600 x 900 page on a board 1800 wide
    // scales by 1800 / 900 = 2.
    Turn(const BoardSnapshot &board, const EdbFile &file)
    {
        const int angle = board.angle - file.angle;
        const QSizeF from = angle % 180 ? QSizeF(file.page).transposed() : QSizeF(file.page);
        m_scale = board.page.width() / from.width();
        m_transform.translate(board.page.width() / 2.0, board.page.height() / 2.0);
        m_transform.rotate(angle);
        m_transform.scale(m_scale, m_scale);
        m_transform.translate(-file.page.width() / 2.0, -file.page.height() / 2.0);
        m_isNone = angle == 0 && board.page == file.page;
    }

    BoardItem map(BoardItem item) const
    {
        if (m_isNone)
            return item; // the same edits as the class may have of it, which change nothing the second time
        item.size = scaled(item.size);
        for (QPoint &point : item.points)
            point = toBoard(m_transform.map(fromBoard(point + item.offset)));
        item.offset = {};
        item.moved = {};
        if (item.isText()) { // stays upright, around the same middle
            // The bounds still tell the place in the file, as only the points were mapped. With
            // the corner at zero, textArea then gives the new middle relative to the corner.
            const QPointF middle = m_transform.map(item.bounds.center());
            item.textWidth = scaled(item.textWidth);
            item.points.first() = {};
            item.points.first() = toBoard(middle - textArea(item).center());
        }
        return item;
    }

private:
    int scaled(int length) const { return qMax(1, qRound(length * m_scale)); }

    QTransform m_transform;
    double m_scale;
    bool m_isNone;
};

// All of the newer text in place of the present one: whoever else adds it, too, makes the same letters.
ChangeText correction(const BoardItem &present, const BoardItem &newer)
{
    ChangeText edit = changeTo({}, present);
    // The time of the newer text, not a fresh one, keeps the edit the same wherever it is made.
    edit.time = newer.changed;
    edit.size = newer.size;
    edit.color = newer.color;
    edit.text = newer.text;
    return edit;
}

void add(BoardAmount &found, const BoardItem &item, quint64 until)
{
    constexpr quint64 WholeLine = quint64(1) << 32;
    const auto count = [&found, until](quint64 time, quint64 amount) {
        found.time = qMax(found.time, time);
        found.amount += time <= until ? amount : 0;
    };
    if (item.isErased() || item.bounds.bottom() <= 0) // a removed picture lies above the board
        return;
    // One erased span of 2^30 leaves 3 * 2^30 of a line. The sum holds only while spans don't
    // overlap.
    quint64 erased = 0;
    for (const InkSpan &span : item.erased)
        erased += span.to - span.from;
    count(item.id.clock, WholeLine - erased);
    // A text without single letters counts as a whole: 5 letters on an item of clock 100 count at
    // 105, so none of them do when until is 103.
    if (item.letters.isEmpty())
        count(item.id.clock + quint64(item.text.size()), quint64(item.text.size()));
    for (const BoardLetter &letter : item.letters)
        count(letter.id.clock, letter.isGone ? 0 : 1);
}

} // namespace

QVector<BoardEdit> missingOn(const BoardSnapshot &board, const EdbFile &file)
{
    BoardDocument kept;
    for (const BoardEdit &edit : file.edits)
        kept.apply(edit);

    const Turn turn(board, file);
    std::map<BoardId, BoardItem> missing;
    QVector<BoardEdit> corrections;
    for (const auto &[id, item] : kept.items()) {
        // Looked up by id alone: an item the board still lists as erased isn't missing, so it
        // isn't made again.
        const auto present = board.items.find(id);
        if (item.isErased() || item.isPicture())
            continue;
        if (present == board.items.end())
            missing.emplace(id, turn.map(item));
        else if (item.isText() && present->second.changed < item.changed)
            corrections.append(correction(present->second, turn.map(item)));
    }
    return editsThatMake(missing) + corrections;
}

QByteArray fingerprintOf(const BoardDocument &board)
{
    std::map<BoardId, BoardItem> shown;
    for (const auto &[id, item] : board.items()) {
        if (item.isErased())
            continue;
        // Numbered anew in their order, without gaps: if 9 is erased, items of clocks 7, 9 and 12
        // become 1 and 2.
        const BoardId place{shown.size() + 1, 0};
        BoardItem &copy = shown.emplace(place, item).first->second;
        for (QPoint &point : copy.points)
            point += item.offset;
        copy.moved = {};
        copy.changed = {};
    }
    QCryptographicHash hash(QCryptographicHash::Sha1);
    if (const int angle = board.turn(0); angle != 0)
        hash.addData(QByteArray::number(angle));
    for (const BoardEdit &edit : editsThatMake(shown))
        hash.addData(toRecord(edit));
    return hash.result();
}

BoardAmount amountOn(const BoardSnapshot &board, quint64 until)
{
    BoardAmount found;
    for (const auto &[id, item] : board.items)
        add(found, item, until);
    return found;
}

void bringBack(BoardSnapshot &board, const BoardSnapshot &former)
{
    const auto amountOf = [](const BoardItem &item) {
        BoardAmount found;
        add(found, item, BoardLimits::Clock);
        return found.amount;
    };
    // The fuller version wins as a whole, nothing is mixed: a text cut from 8 letters to 5 gets
    // its former state back, while an erased item amounts to 0 and so returns.
    for (const auto &[id, item] : former.items) {
        BoardItem &now = board.items.emplace(id, item).first->second;
        if (amountOf(now) < amountOf(item))
            now = item;
    }
    board.pages = qMax(board.pages, former.pages);
}
