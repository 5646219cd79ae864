/*
 * Keeps the items of a board and changes them by edits, which may come twice, late or out of
 * order. apply() hands each edit to the take() of its kind; new items pass canTake() before add(),
 * and points that are ahead of their line wait in m_early. New ids come from a clock that follows
 * the ids and times seen, and for moves and turns the later time wins. Texts are laid out in
 * batches by a timer, while most other changes report their area through touch(). m_weight has to
 * follow each change of the items, because it decides what still fits.
 */
#include "boarddocument.h"

#include "boardletters.h"
#include "boardpainting.h"
#include "ink.h"

#include <QElapsedTimer>
#include <QRandomGenerator>
#include <QTimer>

#include <algorithm>

static constexpr int LayOutAfter = 20; // ms

static QRectF areaOf(const std::map<BoardId, BoardItem> &items)
{
    QRectF area;
    for (const auto &[id, item] : items)
        area |= item.bounds;
    return area;
}

BoardDocument::BoardDocument()
    : m_author(QRandomGenerator::global()->generate() & ~BoardId::Teaches)
{ }

void BoardDocument::setTeaches(bool on)
{
    // Only this bit changes. The random rest of the author stays, and so do the ids already given.
    m_author = on ? m_author | BoardId::Teaches : m_author & ~BoardId::Teaches;
}

BoardId BoardDocument::nextId()
{
    // Counting up first makes the id newer than all that see() has let into the clock: after 41
    // comes 42.
    return {++m_clock, m_author};
}

void BoardDocument::apply(const BoardEdit &edit)
{
    std::visit([this](const auto &value) { take(value); }, edit);
}

void BoardDocument::clear()
{
    // The clock only ever goes up in takeOver(), so ids from before the clearing aren't given out
    // again.
    takeOver(BoardDocument());
}

void BoardDocument::takeOver(const BoardDocument &other, bool keepsHidden)
{
    // Taken before the items are replaced: what disappears has to be repainted as well as what
    // appears.
    const QRectF area = areaOf(m_items);
    const bool isKept = keepsHidden && hasHidden();
    // A copy, because replacing m_items destroys the item that a pointer would lead to.
    const BoardItem kept = isKept ? *item(m_hidden) : BoardItem();
    m_items = other.m_items;
    m_pictures = other.m_pictures;
    m_removed.clear();
    m_early.clear();
    m_settledAs = other.m_settledAs;
    m_weight = other.m_weight;
    m_isFull = other.m_isFull;
    // touch() counts nothing if both boards are blank, so another turn is counted here.
    m_revision += m_turn.time == other.m_turn.time ? 0 : 1;
    m_turn = other.m_turn;
    m_clock = qMax(m_clock, other.m_clock);
    if (isKept) {
        const BoardItem *original = item(kept.id);
        // The kept item replaces one of the same id, if there is any, so only the difference is
        // added: 30 kept in place of 20 adds 10.
        m_weight += kept.weight() - (original ? original->weight() : 0);
        m_items[kept.id] = kept;
    } else if (BoardItem *original = find(m_hidden)) {
        original->hidden = true;
    }
    touch(area | areaOf(m_items));
}

const BoardItem *BoardDocument::item(const BoardId &id) const
{
    const auto found = m_items.find(id);
    return found == m_items.end() ? nullptr : &found->second;
}

const BoardItem *BoardDocument::itemAt(const QPointF &point, double reach) const
{
    // From the highest id down, so that of several items under the point the last in the map's
    // order is found.
    for (auto entry = m_items.rbegin(); entry != m_items.rend(); ++entry) {
        const BoardItem &item = entry->second;
        if (item.hidden || item.bounds.isNull()
            || !item.bounds.adjusted(-reach, -reach, reach, reach).contains(point))
            continue;
        // For a text or picture the box is enough. A line has to be touched itself: with a size of
        // 6 and a reach of 4, within 7 of its middle.
        if (!item.isLine() || !Ink::touched(item, QLineF(point, point), reach + item.size / 2.0).isEmpty())
            return &item;
    }
    return nullptr;
}

bool BoardDocument::isEmpty() const
{
    // What is rubbed out stays in the map, so an empty map would be too strict a test.
    return std::all_of(
        m_items.begin(), m_items.end(), [](const auto &entry) { return entry.second.isErased(); });
}

int BoardDocument::turn(int otherwise) const
{
    return m_turn.time == BoardId() ? otherwise : 90 * m_turn.quarters;
}

void BoardDocument::countChange()
{
    ++m_revision;
    emit changed({});
}

void BoardDocument::setHidden(const BoardId &id, bool hidden)
{
    // Remembered even if there is no such item yet; add() then hides it when it arrives.
    m_hidden = hidden ? id : BoardId();
    layOut(id); // it may be pressed on at once
    if (BoardItem *item = find(id)) {
        item->hidden = hidden;
        emit changed(item->bounds);
    }
}

void BoardDocument::take(const BeginStroke &edit)
{
    BoardItem item;
    item.id = edit.id;
    item.shape = edit.shape;
    item.lineStyle = edit.lineStyle;
    item.size = edit.size;
    item.color = edit.color;
    item.points = {edit.start};
    if (!canTake(item))
        return;
    // Needed before add(), which reports these bounds as changed.
    item.bounds = Ink::bounds(item);
    add(item);
    if (!m_early.empty() && find(item.id))
        takeEarly(item.id);
}

void BoardDocument::take(const AddPoints &edit)
{
    BoardItem *item = find(edit.id);
    if (m_removed.count(edit.id) || (item && !item->isLine()))
        return;
    // Points have to join without a gap: a line of 5 points takes a piece that begins at 5 or
    // before, while one that begins at 7 waits.
    if (!item || edit.first > item->points.size()) {
        keepEarly(edit);
        return;
    }
    const int end = edit.first + edit.points.size();
    if (end < item->points.size())
        return; // an older one once more: the hand has gone on from its last point
    // A piece with the same end but other points goes on and overwrites them, as when a last point
    // has moved.
    if (end == item->points.size()
        && std::equal(edit.points.begin(), edit.points.end(), item->points.begin() + edit.first))
        return; // a whole line that has come in pieces

    const QPoint start = item->points.first();
    // One point out of reach drops the whole piece, before anything has changed.
    for (const QPoint &point : edit.points) {
        if (QPointF(point - start).manhattanLength() > BoardLimits::StrokeReach) // an int may overflow
            return;
    }

    // Overlapping points weigh nothing: 10 points and a piece of 5 from index 8 end at 13, a
    // growth of 3.
    const int growth = end - item->points.size();
    if (!hasRoomFor(growth))
        return;
    m_weight += growth;

    // A point also bends the two curves before it.
    const bool isShape = Ink::isShape(item->shape);
    const InkSpan changedPart = {isShape ? 0 : qMax(0, edit.first - 2) * Ink::CurveStep};
    // Measured before the points are overwritten, since old ink may vanish there.
    const QRectF before = Ink::bounds(*item, changedPart);
    item->points.resize(end);
    std::copy(edit.points.begin(), edit.points.end(), item->points.begin() + edit.first);
    const QRectF after = Ink::bounds(*item, changedPart);
    // A shape can shrink when its last point is drawn back, so its bounds are replaced; those of
    // other lines only grow.
    item->bounds = isShape ? after : item->bounds | after;
    touch(before | after);
    takeEarly(edit.id);
}

// After a broken line one's own pieces come back by way of the class, while the hand goes on.
void BoardDocument::keepEarly(const AddPoints &edit)
{
    constexpr size_t Most = 500; // many seconds of drawing
    const auto isContained = [&edit](const AddPoints &early) {
        return early.id == edit.id && early.first >= edit.first
            && early.first + early.points.size() <= edit.first + edit.points.size();
    };
    // A wider piece replaces those within it: one for points 4 to 10 removes one for 5 to 8. If
    // the list is still full after that, the new piece is dropped.
    m_early.erase(std::remove_if(m_early.begin(), m_early.end(), isContained), m_early.end());
    if (m_early.size() < Most)
        m_early.push_back(edit);
}

// The item has to exist. Each piece may make the next one fit, so the search starts again after
// each.
void BoardDocument::takeEarly(const BoardId &id)
{
    const BoardItem &line = *item(id);
    for (;;) {
        const auto next = std::find_if(m_early.begin(), m_early.end(),
            [&](const AddPoints &early) { return early.id == id && early.first <= line.points.size(); });
        if (next == m_early.end())
            return;
        // Taken out of the list before take(), which may come back here and change the list
        // itself.
        const AddPoints edit = std::move(*next);
        m_early.erase(next);
        take(edit);
    }
}

void BoardDocument::take(const PlaceText &edit)
{
    BoardItem item;
    item.id = edit.id;
    item.size = edit.size;
    item.color = edit.color;
    item.points = {edit.corner};
    item.text = edit.text;
    item.textWidth = edit.width;
    // A text with clock 10 and 4 letters uses the clock up to 14, and nextId() must not give those
    // out again.
    see({item.id.clock + quint64(item.text.size()), item.id.author}); // its letters
    BoardItem *present = find(item.id);
    // A placed text that nobody has changed into letters yet can't be corrected this way twice to
    // the same effect: equal text falls through, and canTake() refuses it as present.
    if (present && present->isText() && present->letters.isEmpty() && present->text != item.text) {
        fixText(*present, edit);
        return;
    }
    if (!canTake(item)) // laying it out takes long
        return;
    item.bounds = textArea(item);
    add(item);
}

// Another version of the file lies below than that in which the class has written.
void BoardDocument::fixText(BoardItem &text, const PlaceText &original)
{
    const int before = text.weight();
    // The weight can only be asked of the item itself, so the text is swapped in on trial and put
    // back if there is no room.
    const QString other = std::exchange(text.text, original.text);
    if (!hasRoomFor(text.weight() - before)) {
        text.text = other;
        return;
    }
    m_weight += text.weight() - before;
    text.size = original.size;
    text.color = original.color;
    text.textWidth = original.width;
    text.changed = {};
    layOutLater(text.id);
}

void BoardDocument::take(const ChangeText &edit)
{
    see({edit.time.clock + quint64(edit.text.size()), edit.time.author});
    BoardItem *item = find(edit.id);
    if (!item || !item->isText() || item->letters.size() + edit.text.size() > BoardLimits::TextLetters)
        return;
    BoardItem added;
    added.text = edit.text;
    // Only the added letters are weighed. An edit that adds none passes even on a full board.
    if (!edit.text.isEmpty() && !hasRoomFor(added.weight()))
        return;
    // Taken off and added again around change(), so the sum is right whatever that does to the
    // weight.
    m_weight -= item->weight();
    change(*item, edit);
    m_weight += item->weight();
    layOutLater(edit.id);
}

// Many small changes may come at once, and laying out a long text takes its time.
void BoardDocument::layOutLater(const BoardId &text)
{
    ++m_revision;
    // A set that isn't empty already has a timer, so the test has to come before the insertion.
    // Several changes to one text then cost one layout.
    if (m_unlaid.empty())
        QTimer::singleShot(LayOutAfter, this, &BoardDocument::layOutSome);
    m_unlaid.insert(text);
}

// In turn, so that nobody's changes hold up all others.
void BoardDocument::layOutSome()
{
    constexpr int Most = 5; // ms
    QElapsedTimer time;
    time.start();
    while (!m_unlaid.empty() && time.elapsed() < Most) {
        // With 3, 8 and 9 waiting and 8 laid out last, 9 comes next and then 3 again. The time is
        // checked between texts, so a single long one may take more.
        const auto next = m_unlaid.upper_bound(m_lastLaid);
        m_lastLaid = next == m_unlaid.end() ? *m_unlaid.begin() : *next;
        layOut(m_lastLaid);
    }
    if (!m_unlaid.empty())
        QTimer::singleShot(LayOutAfter, this, &BoardDocument::layOutSome);
}

void BoardDocument::layOutTexts()
{
    // layOut() takes the id out of the set even if its item is gone, so this ends.
    while (!m_unlaid.empty())
        layOut(*m_unlaid.begin());
}

// The id comes by value: callers pass an element of m_unlaid, which is erased here before the id's
// last use.
void BoardDocument::layOut(BoardId text)
{
    BoardItem *item = find(text);
    if (m_unlaid.erase(text) == 0 || !item)
        return;
    // An erased text gets null bounds, which itemAt() skips. The revision was already counted in
    // layOutLater().
    const QRectF before = std::exchange(item->bounds, item->isErased() ? QRectF() : textArea(*item));
    emit changed(before | item->bounds);
}

void BoardDocument::take(const RubOut &edit)
{
    std::map<BoardItem *, InkSpan> rubbed; // from the first part to the last
    for (const RubOut::Part &part : edit.parts) {
        BoardItem *item = find(part.id);
        if (!item || !item->isLine())
            continue;
        Ink::unite(item->erased, part.span);
        // Too many gaps are replaced by one default span, which keeps the list short.
        if (item->erased.size() > BoardLimits::Gaps)
            item->erased = {InkSpan()};
        // emplace() leaves an entry that is there as it is, and the next line widens it: 2 to 4
        // and 9 to 11 become 2 to 11.
        InkSpan &all = rubbed.emplace(item, part.span).first->second;
        all = {qMin(all.from, part.span.from), qMax(all.to, part.span.to)};
    }

    // Once for all parts of a line: there may be thousands.
    QRectF area;
    for (const auto &[item, span] : rubbed) {
        // Dashes behind the gap may move by a hair.
        area |= item->lineStyle == BoardToolType::Solid ? Ink::bounds(*item, span) : item->bounds;
        // Only after the area has been taken, which for dashed lines needs the old bounds.
        item->bounds = Ink::boundsLeft(*item);
    }
    touch(area);
}

void BoardDocument::take(const RemoveItems &edit)
{
    constexpr size_t MostRemoved = 100000;
    QRectF area;
    for (const BoardId &id : edit.ids) {
        if (const BoardItem *removed = item(id)) {
            area |= removed->bounds;
            m_weight -= removed->weight();
        }
        m_items.erase(id);
        m_pictures.erase(id);
        // Remembered even if the item was never here: canTake() then refuses it, should it arrive
        // after its removal.
        m_removed.insert(id);
        if (m_removed.size() > MostRemoved)
            m_removed.erase(m_removed.begin());
    }
    touch(area);
}

void BoardDocument::take(const MarkSaved &edit)
{
    for (const BoardId &id : edit.ids) {
        if (BoardItem *kept = find(id))
            kept->wasSaved = true;
    }
}

void BoardDocument::take(const MoveItems &edit)
{
    see(edit.time);
    QRectF area;
    for (const MoveItems::Place &place : edit.places) {
        BoardItem *item = find(place.id);
        // Only a later time wins, so moves that come twice or in another order end at the same
        // place.
        if (!item || !(item->moved < edit.time))
            continue;
        area |= item->bounds;
        // Offsets count from where the item was made, not from its last place: from 10 to 25 the
        // bounds move by 15. The old offset is needed here, so it is overwritten afterwards.
        item->bounds.translate(fromBoard(place.offset - item->offset));
        item->offset = place.offset;
        item->moved = edit.time;
        area |= item->bounds;
    }
    touch(area);
}

void BoardDocument::take(const PlacePicture &edit)
{
    BoardItem item;
    item.id = edit.id;
    item.points = {edit.corner, edit.opposite};
    item.picture = edit.picture;
    item.bounds = QRectF(fromBoard(edit.corner), fromBoard(edit.opposite));
    // Valid bounds need a width and height above 0, so swapped corners are refused. canTake()
    // comes last because it moves the clock and may mark the board as full.
    if (item.isPicture() && item.bounds.isValid() && canTake(item))
        add(item);
}

void BoardDocument::take(const TurnPicture &edit)
{
    see(edit.time);
    // The same turn once more, or an older one, changes nothing and emits nothing.
    if (!(m_turn.time < edit.time))
        return;
    m_turn = edit;
    countChange();
    emit turned(turn(0));
}

// Who writes a text hears that others took it away, also when it was empty just then.
void BoardDocument::touch(const QRectF &area)
{
    const bool isTextGone = !(m_hidden == BoardId()) && !hasHidden();
    if (area.isNull() && !isTextGone)
        return;
    ++m_revision;
    emit changed(area);
}

bool BoardDocument::canTake(const BoardItem &item)
{
    see(item.id);
    // The clock has moved on even if the item is refused. Room is checked last, so that a repeated
    // item doesn't mark the board as full.
    return !m_removed.count(item.id) && !find(item.id) && hasRoomFor(item.weight());
}

bool BoardDocument::hasRoomFor(int weight)
{
    // Subtracting from the limit avoids a sum that could overflow. Once set, m_isFull stays until
    // takeOver() replaces it.
    const bool hasRoom = weight <= BoardLimits::Weight - m_weight;
    m_isFull |= !hasRoom;
    return hasRoom;
}

// The id must be new, as canTake() makes sure: emplace() would keep the old item while the weight
// was counted again.
void BoardDocument::add(const BoardItem &item)
{
    m_weight += item.weight();
    const auto added = m_items.emplace(item.id, item).first;
    added->second.hidden = item.id == m_hidden;
    if (item.isPicture())
        m_pictures.insert(item.id);
    touch(item.bounds);
}

BoardItem *BoardDocument::find(const BoardId &id)
{
    const auto found = m_items.find(id);
    return found == m_items.end() ? nullptr : &found->second;
}

void BoardDocument::see(const BoardId &id)
{
    // No single edit may use up the clock.
    constexpr quint64 Step = quint64(1) << 32;
    // From 100 an id with clock 250 leads to 250, but a huge one only to 100 + 2^32.
    m_clock = qMax(m_clock, qMin(id.clock, m_clock + Step));
}

// Writes a board as edits that build it again. The edit that makes an item comes before its gaps
// and its move, since both skip an id they don't find.
QVector<BoardEdit> editsThatMake(const std::map<BoardId, BoardItem> &items)
{
    QVector<BoardEdit> edits;
    edits.reserve(2 * int(items.size()));
    for (const auto &[id, item] : items) {
        if (item.isText() && item.isErased())
            continue;
        if (item.isPicture()) {
            edits.append(PlacePicture{id, item.points.first(), item.points.last(), 0, item.picture});
        } else if (item.isText()) {
            edits.append(
                PlaceText{id, item.size, item.color, item.points.first(), item.textWidth, item.text});
            if (item.changed != BoardId()) // by which one knows the newer version
                edits.append(ChangeText{id, item.changed, item.size, item.color, id, {}, {}});
        } else {
            edits.append(
                BeginStroke{id, item.shape, item.lineStyle, item.size, item.color, item.points.first()});
            // The first point is already in BeginStroke, so the others start at index 1.
            if (item.points.size() > 1)
                edits.append(AddPoints{id, 1, item.points.mid(1)});
        }
        RubOut erased;
        for (const InkSpan &span : item.erased) {
            erased.parts.append({id, span});
            // A full list is handed over and the collector is empty again, so no edit has more
            // than ListLength parts.
            if (erased.parts.size() == BoardLimits::ListLength)
                edits.append(std::exchange(erased, {}));
        }
        if (!erased.parts.isEmpty())
            edits.append(erased);
        // The original time goes along, so that a later move still wins and an older one still
        // loses.
        if (item.moved != BoardId())
            edits.append(MoveItems{item.moved, {{id, item.offset}}});
    }
    return edits;
}
