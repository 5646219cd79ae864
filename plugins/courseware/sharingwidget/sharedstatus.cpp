#include "sharedstatus.h"

namespace {

constexpr std::array<StatusChanges::Field, 3> Fields{
    StatusChanges::Place, StatusChanges::Order, StatusChanges::Content};

} // namespace

bool SharedStatus::shows(const QByteArray &tail) const
{
    return tail == m_last.tail || m_isSameContent(m_last.tail, tail);
}

void SharedStatus::forget()
{
    m_last = {};
    m_sent.clear();
}

SharedStatus::Changes SharedStatus::send(const State &state, int onTheirWay, bool doMovesCount)
{
    Changes changes = changesTo(state, doMovesCount);
    changes.setFlag(StatusChanges::Content, changes & StatusChanges::Content || m_isContentNews);
    m_isContentNews = false;
    forgetConfirmed(onTheirWay);
    m_sent.append(changes);
    keep(state, changes);
    return changes;
}

SharedStatus::Changes SharedStatus::repeat(const State &state, int onTheirWay)
{
    if (m_last.area.isNull())
        return send(state, onTheirWay, true);
    forgetConfirmed(onTheirWay);
    m_sent.append(StatusChanges::Nothing);
    return StatusChanges::Nothing;
}

SharedStatus::Changes SharedStatus::receive(
    const State &state, std::optional<Changes> said, int onTheirWay, bool doMovesCount)
{
    forgetConfirmed(onTheirWay);
    const Changes different = changesTo(state, doMovesCount);
    Changes changes = said.value_or(different);
    if (m_last.area.isNull())
        changes = StatusChanges::Everything;
    // He has long heard of what was changed then, and has it otherwise: so has the class.
    for (size_t i = 0; i < Fields.size(); ++i) {
        if (m_sinceChange[i].isValid() && m_sinceChange[i].hasExpired(StatusChanges::NewsTakesMs))
            changes |= different & Fields[i];
    }

    // What this member has changed comes after it.
    for (const Changes sent : qAsConst(m_sent))
        changes &= ~sent;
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
    const bool doesTailCount = doMovesCount || !changes;
    changes.setFlag(
        StatusChanges::Content, state.opener != m_last.opener || (isTailChanged && doesTailCount));
    return changes;
}

void SharedStatus::keep(const State &state, Changes changes)
{
    if (changes & StatusChanges::Place)
        m_last.area = state.area;
    if (changes & StatusChanges::Order)
        m_last.zIndex = state.zIndex;
    if (changes & StatusChanges::Content) {
        m_last.tail = state.tail;
        m_last.opener = state.opener;
    }
    startClocks(changes);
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
    for (; m_sent.size() > onTheirWay; m_sent.removeFirst())
        startClocks(m_sent.first());
}
