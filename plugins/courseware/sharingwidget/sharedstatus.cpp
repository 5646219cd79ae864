/*
 * Compares and merges the states of a window field by field: place, order and content. m_last
 * holds the state with this member's own changes, m_heard the one without those still on their
 * way, and m_sent queues the latter. The calls that get the number of unconfirmed statuses first
 * drain the queue down to it, moving what was confirmed into m_heard. A received status goes into
 * m_heard as it is, but into m_last only where no queued change of this member's overrides it.
 */
#include "sharedstatus.h"

namespace {

constexpr std::array<StatusChanges::Field, 3> Fields{
    StatusChanges::Place, StatusChanges::Order, StatusChanges::Content};

} // namespace

const SharedStatus::State &SharedStatus::heard(int onTheirWay)
{
    forgetConfirmed(onTheirWay);
    return m_heard;
}

void SharedStatus::noteMerge(int number)
{
    if (!m_sent.isEmpty()) // else it didn't go out
        m_sent.last().merge = number;
}

// Unconfirmed statuses with the merge numbers 1 and 2 give 3; with none on their way the count
// starts again at 1.
int SharedStatus::nextMerge(int onTheirWay)
{
    forgetConfirmed(onTheirWay);
    int last = 0;
    for (const Sent &sent : qAsConst(m_sent))
        last = qMax(last, sent.merge);
    return last + 1;
}

bool SharedStatus::shows(const QByteArray &tail) const
{
    return tail == m_last.tail || m_isSameContent(m_last.tail, tail);
}

void SharedStatus::forget()
{
    m_last = m_heard = {};
    m_sent.clear();
}

SharedStatus::Changes SharedStatus::send(const State &state, int onTheirWay, bool doMovesCount)
{
    Changes changes = changesTo(state, doMovesCount);
    changes.setFlag(StatusChanges::Content, changes & StatusChanges::Content || m_isContentNews);
    m_isContentNews = false;
    forgetConfirmed(onTheirWay);
    m_sent.append({state, changes});
    keep(state, changes);
    return changes;
}

SharedStatus::Changes SharedStatus::repeat(const State &state, int onTheirWay)
{
    if (m_last.area.isNull())
        return send(state, onTheirWay, true);
    forgetConfirmed(onTheirWay);
    // Queued although it changes nothing: the queue's length is compared with the number of
    // unconfirmed statuses, and a missing entry would confirm the wrong ones.
    m_sent.append({state, StatusChanges::Nothing});
    return StatusChanges::Nothing;
}

SharedStatus::Changes SharedStatus::receive(
    const State &state, const MOLE::StatusFacts &facts, int onTheirWay, bool doMovesCount)
{
    forgetConfirmed(onTheirWay);
    const Changes different = changesTo(state, doMovesCount);
    // A status that doesn't say what it changed is judged by how it differs from m_last.
    Changes changes = facts.changes.value_or(different);
    if (m_last.area.isNull())
        changes = StatusChanges::Everything;
    // The sender had long heard of what was changed here, and has it otherwise: so has the class. How long
    // this program has stood still since doesn't count.
    const qint64 newsTake = StatusChanges::NewsTakesMs + facts.age;
    for (size_t i = 0; i < Fields.size(); ++i) {
        if (m_sinceChange[i].isValid() && m_sinceChange[i].hasExpired(newsTake))
            changes |= different & Fields[i];
    }
    // Has to come before this member's own changes are taken out, since m_heard is to be without
    // them.
    take(state, changes, m_heard);

    // What this member has changed comes after it.
    for (const Sent &sent : qAsConst(m_sent))
        changes &= ~sent.changes;
    keep(state, changes);
    return changes;
}

SharedStatus::Changes SharedStatus::changesTo(const State &state, bool doMovesCount) const
{
    if (m_last.area.isNull())
        return StatusChanges::Everything;
    Changes changes;
    changes.setFlag(StatusChanges::Place, state.area != m_last.area);
    changes.setFlag(StatusChanges::Order, state.zIndex != m_last.zIndex);
    const bool isTailChanged = !state.tail.isEmpty() && !shows(state.tail);
    // Only place and order are set in the changes so far. If moves don't count, a different tail
    // is ignored as soon as one of these has changed.
    const bool doesTailCount = doMovesCount || !changes;
    changes.setFlag(
        StatusChanges::Content, state.opener != m_last.opener || (isTailChanged && doesTailCount));
    return changes;
}

void SharedStatus::keep(const State &state, Changes changes)
{
    take(state, changes, m_last);
    startClocks(changes);
}

void SharedStatus::take(const State &state, Changes changes, State &into)
{
    if (changes & StatusChanges::Place)
        into.area = state.area;
    if (changes & StatusChanges::Order)
        into.zIndex = state.zIndex;
    if (changes & StatusChanges::Content) {
        into.tail = state.tail;
        into.opener = state.opener;
    }
}

void SharedStatus::startClocks(Changes changes)
{
    for (size_t i = 0; i < Fields.size(); ++i) {
        if (changes & Fields[i])
            m_sinceChange[i].start();
    }
}

void SharedStatus::forgetConfirmed(int onTheirWay)
{
    // With five queued and two still on their way, the three oldest are taken over in the order
    // they were sent. Their clocks start again, so the time runs from the confirmation.
    for (; m_sent.size() > onTheirWay; m_sent.removeFirst()) {
        take(m_sent.first().state, m_sent.first().changes, m_heard);
        startClocks(m_sent.first().changes);
    }
}
