#include "boardlayer.h"

#include "boardmerge.h"

#include <LinkEngine/model.h>

#include <QSet>

#include <algorithm>

namespace {

QVector<BoardLayer *> openLayers; // of all boards
QSet<quint32> ownAuthors; // of those that were ever open

// What takes the place of an item of the ground has its clock, so it lies as low.
BoardId successorOf(const BoardId &id)
{
    return {id.clock, id.author + 1};
}

BoardId itemMadeBy(const BoardEdit &edit) // without a clock: none
{
    if (const auto *line = std::get_if<BeginStroke>(&edit))
        return line->id;
    if (const auto *text = std::get_if<PlaceText>(&edit))
        return text->id;
    const auto *picture = std::get_if<PlacePicture>(&edit);
    return picture ? picture->id : BoardId();
}

} // namespace

BoardLayer::~BoardLayer()
{
    close();
}

void BoardLayer::edit(const BoardEdit &edit)
{
    if (const auto *removed = std::get_if<RemoveItems>(&edit); removed && m_ground) {
        remove(removed->ids);
        return;
    }
    if (const auto *change = std::get_if<ChangeText>(&edit); change && m_ground && m_ground->item(change->id))
        fixText(change->id);
    m_document.apply(edit);
    send(edit);
}

// Its letters have names by their places in the file, of which another version may come to lie below.
void BoardLayer::fixText(const BoardId &id)
{
    const BoardItem *text = m_document.item(id);
    if (text && text->letters.isEmpty())
        send(PlaceText{id, text->size, text->color, text->points.first(), text->textWidth, text->text});
}

// Pictures don't travel, so nobody could put a removed one back on the others' boards. They are moved out of
// sight, above the board.
void BoardLayer::remove(const QVector<BoardId> &items)
{
    RemoveItems gone;
    MoveItems hidden{m_document.nextId(), {}};
    for (const BoardId &id : items) {
        const BoardItem *item = m_document.item(id);
        if (item && item->isPicture())
            hidden.places.append({id, item->offset - QPoint(0, toBoard(item->bounds.bottomLeft()).y() + 1)});
        else
            gone.ids.append(id);
    }
    if (!gone.ids.isEmpty()) {
        m_document.apply(gone);
        send(gone);
    }
    if (!hidden.places.isEmpty())
        edit(hidden);
}

void BoardLayer::bringGroundBack(bool onlyPictures)
{
    if (!m_ground)
        return;
    MoveItems back{m_document.nextId(), {}};
    std::map<BoardId, BoardItem> anew;
    for (const auto &[id, original] : m_ground->items()) {
        BoardId last = id;
        while (m_document.wasRemoved(last))
            last = successorOf(last);
        const BoardItem *present = m_document.item(last);
        if (present && present->isPicture()) {
            if (present->bounds.bottom() <= 0)
                back.places.append({id, original.offset});
        } else if (!onlyPictures
            && (!present || present->isErased() || !(present->erased == original.erased))) {
            if (present) {
                edit(RemoveItems{{last}});
                last = successorOf(last);
            }
            anew.emplace(last, original);
        }
    }
    for (const BoardEdit &edit : editsThatMake(anew))
        this->edit(edit);
    if (!back.places.isEmpty())
        edit(back);
}

void BoardLayer::finishLine(const AddPoints &points)
{
    if (!m_document.item(points.id))
        return; // somebody has erased it or cleared the board
    m_document.apply(points);
    send(points, keySizeOf(points));
}

// The class doesn't send a member's own edits back, so this member's other boards get them from here.
void BoardLayer::send(const BoardEdit &edit, int keySize)
{
    if (m_class && m_directions & Send) {
        m_class->sendFootpath(m_channel, toRecord(edit), m_awaitsText, keySize);
        for (BoardLayer *other : others())
            other->m_document.apply(edit);
    } else if (!m_class && !m_staysClosed) {
        m_unsent.append(edit);
    }
}

void BoardLayer::clear()
{
    beginAnew({});
}

void BoardLayer::clearDrawings()
{
    const TurnPicture turn = m_document.lastTurn();
    const QString settledAs = m_document.settledAs();
    clear();
    if (turn.time != BoardId())
        edit(turn); // with its time: somebody may have turned the picture since
    if (!settledAs.isEmpty())
        edit(SettleBoard{settledAs});
}

// Who doesn't know yet that somebody writes there may turn it, even several times: this one counts. Of two
// who begin to write at once, a teacher's does.
void BoardLayer::tellTurn(int angle)
{
    constexpr quint64 Step = 1000;
    BoardId time = m_document.nextId();
    time.clock += 2 * Step - time.clock % Step;
    edit(TurnPicture{time, angle / 90});
}

void BoardLayer::turnPicture(int angle)
{
    const TurnPicture turn{m_document.nextId(), angle / 90};
    if (m_document.isEmpty()) { // what others are just writing there stays
        edit(turn);
        return;
    }
    const QString settledAs = m_document.settledAs();
    beginAnew(turn);
    if (!settledAs.isEmpty())
        edit(SettleBoard{settledAs});
}

void BoardLayer::beginAnew(const std::optional<TurnPicture> &turn)
{
    m_unsent.clear();
    QVector<BoardLayer *> layers{this};
    if (isShared()) {
        m_class->clearFootpath({m_channel}, turn ? toRecord(*turn) : QByteArray());
        layers += others();
    } else if (turn && !m_class && !m_staysClosed) {
        const BoardEdit edit = *turn;
        m_unsent.append(edit);
    }
    for (BoardLayer *layer : qAsConst(layers)) {
        layer->startOver();
        if (turn)
            layer->m_document.apply(*turn);
    }
}

bool BoardLayer::clearButMarks()
{
    RemoveItems gone;
    bool hasMarks = false;
    for (const auto &[id, item] : m_document.items()) {
        if (item.isMark())
            hasMarks |= !item.isErased();
        else
            gone.ids.append(id);
    }
    for (int first = 0; first < gone.ids.size(); first += BoardLimits::ListLength)
        edit(RemoveItems{gone.ids.mid(first, BoardLimits::ListLength)});
    return hasMarks;
}

bool BoardLayer::removeOwn()
{
    RemoveItems own;
    bool hasOthers = false;
    for (const auto &[id, item] : m_document.items()) {
        if (isOwnAlone(item))
            own.ids.append(id);
        else
            hasOthers |= !item.isErased();
    }
    for (int first = 0; hasOthers && first < own.ids.size(); first += BoardLimits::ListLength)
        edit(RemoveItems{own.ids.mid(first, BoardLimits::ListLength)});
    return hasOthers;
}

// Where nobody else writes its user may change what he has saved.
void BoardLayer::markSaved(const QVector<BoardEdit> &file)
{
    if (!isShared())
        return;
    MarkSaved marked;
    for (const BoardEdit &edit : file) {
        const BoardItem *present = m_document.item(itemMadeBy(edit));
        if (present && !present->wasSaved)
            marked.ids.append(present->id);
    }
    for (int first = 0; first < marked.ids.size(); first += BoardLimits::ListLength)
        edit(MarkSaved{marked.ids.mid(first, BoardLimits::ListLength)});
}

bool BoardLayer::holdsJust(const QVector<BoardEdit> &edits) const
{
    const QVector<BoardEdit> present = editsThatMake(m_document.items());
    const auto isSame = [](const BoardEdit &a, const BoardEdit &b) { return toRecord(a) == toRecord(b); };
    return std::equal(present.begin(), present.end(), edits.begin(), edits.end(), isSame);
}

void BoardLayer::load(const QVector<BoardEdit> &edits)
{
    if (!holdsJust(edits)) {
        clear(); // also what was removed, so that it can come back
        for (const BoardEdit &edit : edits)
            this->edit(edit);
    }
    setModified(false);
}

void BoardLayer::takeOver(const BoardDocument &document)
{
    m_document.takeOver(document);
    setModified(false);
}

bool BoardLayer::isAllDrawnIn(const QRectF &area) const
{
    const std::map<BoardId, BoardItem> &items = m_document.items();
    return std::all_of(items.begin(), items.end(), [this, &area](const auto &entry) {
        const auto &[id, item] = entry;
        return item.isErased() || item.bounds.intersects(area) || (m_ground && m_ground->item(id));
    });
}

QByteArray BoardLayer::fingerprint() const
{
    if (std::exchange(m_fingerprinted, m_document.revision()) != m_document.revision())
        m_fingerprint = fingerprintOf(m_document);
    return m_fingerprint;
}

void BoardLayer::settle(const QByteArray &fingerprint)
{
    if (fingerprint != settledAs())
        edit(SettleBoard{QString::fromLatin1(fingerprint.toHex())});
}

// Nobody need say it of a board on which nothing was ever done: the class would take it for written on.
QByteArray BoardLayer::settledAs() const
{
    static const QByteArray nothing = fingerprintOf({});
    const QString &settled = m_document.settledAs();
    return settled.isEmpty() ? nothing : QByteArray::fromHex(settled.toLatin1());
}

void BoardLayer::layOver(const std::shared_ptr<const BoardDocument> &ground)
{
    if (ground == m_ground)
        return;
    const bool isOtherVersion = m_ground && m_class;
    m_ground = ground;
    startOver();
    if (isOtherVersion)
        m_class->regFootpath(m_channel); // the class tells all edits again
}

// What is being written here stays as it is when the class tells all again.
void BoardLayer::startOver(bool comesAgain)
{
    m_keepsText = comesAgain && m_document.hasHidden();
    m_awaitsText = m_keepsText;
    const BoardDocument nothing;
    m_document.takeOver(m_ground ? *m_ground : nothing, comesAgain);
    if (m_ground)
        setModified(false);
}

// Others may have cleared the board while the line was gone. Then its writer hears of his next letters, but
// not of the text before: it is gone here, too, and he writes nothing more that nobody would see.
void BoardLayer::awaitText(const BoardEdit &edit)
{
    const auto *placed = std::get_if<PlaceText>(&edit);
    const auto *changed = std::get_if<ChangeText>(&edit);
    const BoardItem *text = placed || changed ? m_document.item(placed ? placed->id : changed->id) : nullptr;
    if (!text || !text->hidden)
        return;
    m_awaitsText = false;
    if (changed && !(m_ground && m_ground->item(text->id)))
        m_document.apply(RemoveItems{{text->id}});
}

void BoardLayer::endText(const BoardId &text)
{
    m_document.setHidden(text, false);
    m_awaitsText = false;
    if (std::exchange(m_keepsText, false) && m_class)
        m_class->regFootpath(m_channel); // others may have cleared the board before
}

void BoardLayer::open(const QString &channel, int directions)
{
    const QPointer<Model> model = Model::getInstance();
    if (!model || channel.isEmpty() || (model == m_class && channel == m_channel))
        return;

    close();
    m_class = model;
    m_channel = channel;
    m_directions = directions;
    m_isTold = !(directions & Receive);
    m_document.setTeaches(model->teaches());
    ownAuthors.insert(m_document.author());
    openLayers.append(this);
    startOver();
    const QVector<BoardEdit> unsent = std::exchange(m_unsent, {});
    for (const BoardEdit &edit : unsent)
        this->edit(edit);
    if (!(directions & Receive))
        return;

    connect(model, &Model::footpathInform, this,
        [this](const QString &name, const QByteArray &record, quint64 uid) {
            if (name == m_channel)
                receive(record, uid);
        });
    connect(model, &Model::footpathCleared, this, [this](const QString &name, quint64 uid) {
        if (name == m_channel)
            startOver(uid == 0); // by the relay
    });
    connect(model, &Model::footpathTold, this, [this](const QString &name) {
        if (name == m_channel && !std::exchange(m_isTold, true))
            emit told();
    });
    connect(model, &Model::connectionChanged, this, [this](bool isConnected) {
        m_isTold &= isConnected; // the class tells it anew
    });
    model->regFootpath(channel);
}

bool BoardLayer::isShared() const
{
    return m_class && m_directions & Send;
}

bool BoardLayer::isTold() const
{
    return !m_class || m_isTold;
}

bool BoardLayer::isOwn(const BoardId &item)
{
    return ownAuthors.contains(item.author);
}

bool BoardLayer::isOwnAlone(const BoardItem &item)
{
    return isOwn(item.id) && !item.isMark()
        && std::all_of(item.letters.begin(), item.letters.end(),
            [](const BoardLetter &letter) { return letter.isGone || isOwn(letter.id); });
}

void BoardLayer::close()
{
    openLayers.removeOne(this);
    if (!m_class)
        return;
    disconnect(m_class, nullptr, this, nullptr);
    if (others().isEmpty()) // else they would hear of nothing any more
        m_class->unRegFootpath(m_channel);
    m_class = nullptr;
}

QVector<BoardLayer *> BoardLayer::others() const
{
    QVector<BoardLayer *> others;
    for (BoardLayer *layer : qAsConst(openLayers)) {
        if (layer != this && layer->m_class == m_class && layer->m_channel == m_channel
            && layer->m_directions & Receive)
            others.append(layer);
    }
    return others;
}

void BoardLayer::receive(const QByteArray &record, quint64 uid)
{
    const std::optional<BoardEdit> edit = fromRecord(record);
    if (!edit || std::holds_alternative<PlacePicture>(*edit)) {
        qWarning(
            "Board %s: no edit, the %d bytes from member %llu", qPrintable(m_channel), record.size(), uid);
        return;
    }
    if (m_awaitsText)
        awaitText(*edit);
    m_document.apply(*edit);
}
