/*
 * Remembers the state of a class, so that it can be told again: the last status of each subject,
 * the strokes by channel, authorities and teachers. bringUpToDate() compares a late message with
 * the recorded changes and ends, and refuses it or reduces it to what still holds. keep() then
 * merges and stores it, and messages() returns the whole as a list that can be kept anew.
 * hasRoomFor(), isTooMuchOfOne() and numberOf() judge by the state before keep(). The byte sums
 * have to change together with the lists they describe.
 */
#include "classmemory.h"

#include <mole/molename.h>
#include <mole/windowhead.h>

#include <algorithm>

namespace {

// A member who was away while more than that has ended may bring something back.
constexpr int MostEnds = 1000;

constexpr int MostOnTheWay = 1000; // of one member
constexpr int SerialsCountMs = 10000; // who says something that much later may have joined again

// The status with a whole text may have crossed others' steps in it, which are harmless twice.
constexpr int StepsStayMs = 10000;

// LastChanges is indexed by the position in this array: entry i holds the last message that
// changed Fields[i].
constexpr std::array<StatusChanges::Field, 3> Fields{
    StatusChanges::Place, StatusChanges::Order, StatusChanges::Content};

// Its sender may not have heard yet what another one has made of the window: that stays.
Message merge(const Message &status, const Message &kept)
{
    // Without a head on both sides there is nothing to combine, and the new status stands as it
    // is.
    if (MOLE::WindowHead(status.data).size == 0 || MOLE::WindowHead(kept.data).size == 0)
        return status;

    Message merged = status;
    if (!status.changesField(StatusChanges::Order))
        MOLE::WindowHead::copyOrder(kept.data, merged.data);
    if (!status.changesField(StatusChanges::Place))
        MOLE::WindowHead::copyPlace(kept.data, merged.data);
    // A member who only moves a window may not know its newest content.
    const bool isMove
        = status.changesField(StatusChanges::Place) || status.changesField(StatusChanges::Order);
    // A status that names neither place, order nor content counts as a full one once it is
    // NewsTakesMs younger than the kept one; before that its content may be outdated and the kept
    // one stays.
    if (!status.changesField(StatusChanges::Content)
        && (isMove || status.time - kept.time < StatusChanges::NewsTakesMs)) {
        // The part before ContentBegin is the head, with the order and place settled above; only
        // what follows is taken from the kept status.
        merged.data = merged.data.left(MOLE::WindowHead::ContentBegin)
            + kept.data.mid(MOLE::WindowHead::ContentBegin);
        merged.time = kept.time; // a film has gone on since
    }
    return merged;
}

bool isSameSender(const Message &one, const Message &other)
{
    return one.uid == other.uid && one.clientId == other.clientId;
}

ClassMemory::Subject channelSubject(const QByteArray &channel)
{
    return {MOLE::StatusName::Unknown, QString::fromUtf8(channel)};
}

// Of two messages of one member the order of sending counts, not how long the first was on its way. A member
// who has left and joined again begins anew.
bool isAfter(const Message &kept, const Message &late)
{
    // Messages sent at the same time are not after each other, so the late one is let through.
    if (!isSameSender(kept, late))
        return kept.time > late.time;
    // The difference wraps at 16 bits: kept 3 and late 65534 give 5, so the kept one was sent
    // later. Kept 10 and late 12 give 65534, so it was not. An equal serial gives 0 and counts as
    // after, which refuses a repetition.
    return late.time - kept.time < SerialsCountMs && quint16(kept.serial - late.serial) < MostOnTheWay;
}

} // namespace

ClassMemory::Subject ClassMemory::subjectOf(const Message &message)
{
    if (message.kind != Message::Status)
        return {};
    const MOLE::StatusName name = MOLE::splitStatusName(QString::fromUtf8(message.name));
    return {name.kind, name.fileId};
}

bool ClassMemory::isWindow(const Subject &subject)
{
    return subject.first != MOLE::StatusName::Extension && subject.second != MOLE::GlobalDataId;
}

bool ClassMemory::isTextStep(const Message &message)
{
    return message.isTextStep();
}

bool ClassMemory::hasRoomFor(const Message &message, const Subject &subject) const
{
    // Strokes and statuses each have MostBytes for themselves.
    if (message.kind != Message::Status)
        return m_strokeBytes + message.keptSize() <= MostBytes;

    // A status replaces the one before, so only the difference in size counts, and the limits on
    // numbers don't apply.
    if (const Message *before = find(subject))
        return m_statusBytes + message.keptSize() - before->keptSize() <= MostBytes;
    if (m_statusBytes + message.keptSize() > MostBytes)
        return false;
    // An open window can always be minimised as far as the number goes; only one that is not open
    // here is measured against MostStatuses.
    if (!isWindow(subject)) // whether it is minimised, or a file that waits in the list
        return m_statusOf.contains({MOLE::StatusName::Window, subject.second})
            || m_statuses.size() < MostStatuses;
    return std::count_if(m_statusOf.keyBegin(), m_statusOf.keyEnd(), isWindow) < MostWindows;
}

bool ClassMemory::isTooMuchOfOne(const Message &message, const Subject &subject) const
{
    if (message.kind != Message::Status)
        return m_strokeBytesOf.value(message.uid) + message.keptSize() > MostStrokeBytesOfOne;

    // Statuses count for whoever sent them last, not for the owner of the window. The one about to
    // be replaced is left out, and the number is compared only for a new subject, so a member at
    // the limit can still change what is there.
    const bool isNew = !m_statusOf.contains(subject);
    int count = 0;
    qint64 bytes = message.keptSize();
    for (auto kept = m_statusOf.begin(); kept != m_statusOf.end(); ++kept) {
        if ((*kept)->uid != message.uid || kept.key() == subject)
            continue;
        bytes += (*kept)->keptSize();
        count += isWindow(kept.key()) == isWindow(subject) ? 1 : 0;
    }
    return bytes > MostStatusBytesOfOne
        || (isNew && count >= (isWindow(subject) ? MostWindowsOfOne : MostOtherStatusesOfOne));
}

int ClassMemory::numberOf(const Message &status, const Subject &subject) const
{
    const auto isInClassroom = [](const Subject &subject) {
        return subject.first == MOLE::StatusName::Window && isWindow(subject);
    };
    // 0 for a closing, for a window that is already open and for what isn't a window in the
    // classroom. With two open, a new one gets 3.
    if (status.data.isEmpty() || !isInClassroom(subject) || m_statusOf.contains(subject))
        return 0;
    return 1 + int(std::count_if(m_statusOf.keyBegin(), m_statusOf.keyEnd(), isInClassroom));
}

// False means that the message has been overtaken and is to be dropped. A status may also be
// altered here, so the caller has to go on with the changed one.
bool ClassMemory::bringUpToDate(Message &late, const Subject &subject) const
{
    const auto strokes = m_strokes.constFind(late.name);
    const bool isEmpty = strokes == m_strokes.constEnd();
    const auto isNewer = [&late](const Message &stroke) { return isAfter(stroke, late); };
    switch (late.kind) {
    case Message::Status:
        // Whether a window is minimised ends with it, and its closing may come too late. Else it is a file
        // that no longer waits in the list, since its window has opened.
        if (subject.first == MOLE::StatusName::Extension && late.data.isEmpty()
            && hasChangedSince({MOLE::StatusName::Window, subject.second}, late))
            return false;
        // The end is checked first: a status sent before its subject was closed would open it
        // again.
        return !hasEndedSince(subject, late) && bringStatusUpToDate(late, subject);
    case Message::ClearStrokes:
        // A clearing that arrives after a newer stroke would wipe that out too, so it is refused
        // as a whole.
        return isEmpty || std::none_of(strokes->all().begin(), strokes->all().end(), isNewer);
    case Message::Stroke:
        // Refuses strokes from before the channel was last cleared, and those that are already
        // kept.
        return !hasEndedSince(channelSubject(late.name), late) && (isEmpty || !strokes->contains(late));
    default:
        return true;
    }
}

Message ClassMemory::clearingOf(const QByteArray &channel) const
{
    // A default message if no clearing is remembered.
    return m_ends.value(channelSubject(channel));
}

bool ClassMemory::hasEndedSince(const Subject &subject, const Message &late) const
{
    const auto end = m_ends.constFind(subject);
    return end != m_ends.constEnd() && isAfter(*end, late);
}

bool ClassMemory::hasChangedSince(const Subject &window, const Message &late) const
{
    const auto changes = m_changes.constFind(window);
    return changes != m_changes.constEnd()
        && std::any_of(changes->begin(), changes->end(),
            [&late](const Message &change) { return isAfter(change, late); });
}

// The sender may not have heard yet of what goes unmentioned, however long ago it was changed.
bool ClassMemory::bringStatusUpToDate(Message &late, const Subject &subject) const
{
    const auto changes = m_changes.constFind(subject);
    if (changes == m_changes.constEnd())
        return true;

    StatusChanges::Fields said, since;
    for (size_t i = 0; i < Fields.size(); ++i) {
        said.setFlag(Fields[i], late.changesField(Fields[i]));
        since.setFlag(Fields[i], isAfter((*changes)[i], late));
    }
    // If late names place and content, and the content has changed since, only the place is left
    // and goes on. If it names only the place and that has changed since, nothing is left and it
    // is dropped. A closing is dropped after any newer change.
    const StatusChanges::Fields left = said & ~since;
    if (since && (!left || late.data.isEmpty()))
        return false;

    // There is a status for every entry in m_changes: keepStatus() stores it before keepChanges(),
    // and keepEnd() removes the entry when it goes.
    Message kept = *find(subject);
    // Narrowed, so that keep() doesn't record the outdated fields as changed by this message.
    if (since)
        late.changes = left;
    if (since & StatusChanges::Content) { // somebody may have taken the window over with it
        // The roles are swapped for this merge: the kept status poses as the new one and claims
        // every field except those left, so only these come from late.
        kept.changes = ~left;
        late.data = merge(kept, late).data;
    }
    Message fresh = late;
    // With equal times merge() sees no age and takes the kept content, however old it is. Only the
    // copy gets this time; late keeps its own.
    if (!late.changesField(StatusChanges::Content))
        fresh.time = kept.time;
    late.data = merge(fresh, kept).data;
    return true;
}

void ClassMemory::putInPlace(Message &status, const Subject &subject) const
{
    const Message *kept = find(subject);
    if (!kept || MOLE::WindowHead(status.data).size == 0 || MOLE::WindowHead(kept->data).size == 0)
        return;
    // The content stays that of the given status; only where the window lies and what it covers
    // are taken from the kept one.
    MOLE::WindowHead::copyOrder(kept->data, status.data);
    MOLE::WindowHead::copyPlace(kept->data, status.data);
}

void ClassMemory::keep(const Message &message, const Subject &subject)
{
    switch (message.kind) {
    case Message::Status:
        keepStatus(message, subject);
        break;
    case Message::AntMove:
    case Message::Stroke: {
        KeptStrokes &strokes = m_strokes[message.name];
        // The channel is taken out of the sums and counted anew afterwards, so they fit whatever
        // add() replaces or drops.
        count(strokes, -1);
        strokes.add(message);
        count(strokes, 1);
        break;
    }
    case Message::ClearStrokes:
        count(m_strokes.take(message.name), -1);
        keepEnd(channelSubject(message.name), message);
        // A clearing may bring the first stroke of what follows. It is kept as a stroke once the
        // old ones are gone and the end is recorded.
        if (!message.data.isEmpty()) {
            Message first = message;
            first.kind = Message::Stroke;
            keep(first, {});
        }
        break;
    case Message::Authority:
        AuthorityChange change;
        if (!fromBytes(message.data, change))
            break;
        if (change.authorized) {
            m_authorized.insert(change.uid);
            // A user is either authorised or has an end on record, never both. Taking away what
            // wasn't given leaves no trace, so a repeated withdrawal doesn't move the time of the
            // first.
            m_authorityEnds.remove(change.uid);
        } else if (m_authorized.erase(change.uid) > 0) {
            m_authorityEnds.insert(change.uid, message.time);
        }
        break;
    case Message::Joined:
        m_teachers.hear(message);
        break;
    case Message::Ready:
        m_beginning = message.time;
        break;
    default:
        break;
    }
}

void ClassMemory::count(const KeptStrokes &strokes, int sign)
{
    for (auto size = strokes.sizes().begin(); size != strokes.sizes().end(); ++size) {
        // Called with -1 before a channel changes or goes and with 1 after it; a call left out
        // would falsify the limits from then on.
        m_strokeBytes += sign * size.value();
        m_strokeBytesOf[size.key()] += sign * size.value();
    }
}

void ClassMemory::keepStatus(const Message &status, const Subject &subject)
{
    if (subject.second.isEmpty())
        return;

    const Message *before = find(subject);
    // Merged before forget() erases the status that before points to.
    const Message merged = before ? merge(status, *before) : status;
    const quint64 opener = MOLE::WindowHead(status.data).opener;
    // The first status decides who owns the window. Later ones change that only if they name a
    // teacher as opener.
    if (!before || m_teachers.contains(opener))
        m_owners.insert(subject, opener);
    // Taken out and added again at the end, so the list runs in the order of the last statuses.
    forget(subject);
    // A new content makes the steps before it superfluous. A status sent at 50000 clears them up
    // to 40000, as later ones may have crossed it; a closing at 50000 clears them up to 50000.
    if (subject.first == MOLE::StatusName::Window && status.changesField(StatusChanges::Content))
        forgetSteps(subject.second, status.data.isEmpty() ? status.time : status.time - StepsStayMs);
    if (!status.data.isEmpty()) {
        const auto kept = m_statuses.insert(m_statuses.end(), merged);
        kept->flags = 0;
        kept->changes = StatusChanges::Everything; // members who get it later take all of it
        m_statusOf.insert(subject, kept);
        m_statusBytes += merged.keptSize();
        // Takes the status as sent, not the merged one: only the fields its sender named count as
        // changed by him.
        keepChanges(subject, status);
        return;
    }
    keepEnd(subject, status);
    // A closed window is not minimised either, even if nobody said so. On an extended screen none is.
    if (subject.first == MOLE::StatusName::Window) {
        const Subject extension{MOLE::StatusName::Extension, subject.second};
        forget(extension);
        keepEnd(extension, status);
    }
}

void ClassMemory::keepChanges(const Subject &subject, const Message &status)
{
    LastChanges &changes = m_changes[subject];
    for (size_t i = 0; i < Fields.size(); ++i) {
        if (!status.changesField(Fields[i]))
            continue;
        changes[i] = status;
        // isAfter() needs only the sender, time and serial, so the content isn't held three times
        // over.
        changes[i].data.clear();
    }
}

void ClassMemory::keepEnd(const Subject &subject, const Message &end)
{
    // To be called only once the status is gone, as bringStatusUpToDate() relies on one wherever
    // there are changes.
    m_changes.remove(subject);
    m_owners.remove(subject);
    if (m_ends.size() >= MostEnds)
        m_ends.clear();
    m_ends[subject] = end;
}

void ClassMemory::forget(const Subject &subject)
{
    const auto kept = m_statusOf.find(subject);
    if (kept == m_statusOf.end())
        return;
    // The size is read and the status erased through the map's entry, so that entry has to go
    // last.
    m_statusBytes -= (*kept)->keptSize();
    m_statuses.erase(*kept);
    m_statusOf.erase(kept);
}

void ClassMemory::forgetSteps(const QString &fileId, qint64 until)
{
    const auto steps = m_strokes.find(MOLE::antCaveName(fileId).toUtf8());
    if (steps == m_strokes.end())
        return;
    count(*steps, -1);
    steps->removeUntil(until);
    count(*steps, 1);
    // A channel without strokes is removed, so that the map doesn't grow with each file that once
    // had steps.
    if (steps->all().empty())
        m_strokes.erase(steps);
}

std::vector<Message> ClassMemory::messages() const
{
    // Returned in an order that can be kept again from the front: the beginning, teachers,
    // authorities, statuses and then strokes.
    std::vector<Message> messages{{Message::Ready, {}, {}, 0, 0, 0, m_beginning}};
    const auto addAuthority = [&messages](quint64 uid, bool on, qint64 time) {
        messages.push_back({Message::Authority, {}, toBytes(AuthorityChange{uid, on}), 0, 0, 0, time});
    };
    for (const Message &teacher : m_teachers.lastWords())
        messages.push_back(teacher);
    for (const quint64 uid : m_authorized)
        addAuthority(uid, true, 0);
    for (auto end = m_authorityEnds.begin(); end != m_authorityEnds.end(); ++end) {
        // Granted first and then withdrawn, because keep() records an end only for someone who was
        // authorised. The withdrawal carries its time, so authorityEnd() gives the same answer
        // after this list has been kept elsewhere.
        addAuthority(end.key(), true, 0);
        addAuthority(end.key(), false, end.value());
    }
    messages.insert(messages.end(), m_statuses.begin(), m_statuses.end());
    for (const KeptStrokes &strokes : m_strokes)
        messages.insert(messages.end(), strokes.all().begin(), strokes.all().end());
    return messages;
}

qint64 ClassMemory::authorityEnd(quint64 uid) const
{
    // 0 if no withdrawal is on record.
    return m_authorityEnds.value(uid);
}

std::vector<Message> ClassMemory::statuses() const
{
    return {m_statuses.begin(), m_statuses.end()};
}

Message ClassMemory::status(const QByteArray &name) const
{
    // Doubles as the answer for an unknown name: a status with empty data, which is also how a
    // closing looks.
    const Message none{Message::Status, name};
    const Message *kept = find(subjectOf(none));
    return kept ? *kept : none;
}

const Message *ClassMemory::find(const Subject &subject) const
{
    const auto kept = m_statusOf.constFind(subject);
    // Valid only until this subject gets its next status or is forgotten.
    return kept == m_statusOf.constEnd() ? nullptr : &**kept;
}

quint64 ClassMemory::ownerOf(const Subject &subject) const
{
    // 0 for a subject without an owner on record.
    return m_owners.value(subject);
}

const std::vector<Message> &ClassMemory::strokes(const QByteArray &channel) const
{
    // Static, so that the reference returned for an unknown channel stays valid.
    static const std::vector<Message> none;
    const auto strokes = m_strokes.constFind(channel);
    return strokes == m_strokes.constEnd() ? none : strokes->all();
}
