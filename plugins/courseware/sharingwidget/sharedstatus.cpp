#include "sharedstatus.h"

#include <algorithm>

namespace {

// Until then somebody may not have heard of a move, on the slowest lines.
constexpr int NewsTakesMs = 2000;

} // namespace

void SharedStatus::setLastPlace(const QRect &area, uint zIndex)
{
    m_last.area = area;
    m_last.zIndex = zIndex;
}

bool SharedStatus::isOtherContent(const State &from, const State &to) const
{
    return !to.tail.isEmpty() && from.tail != to.tail && !m_isSameContent(from.tail, to.tail);
}

SharedStatus::News SharedStatus::difference(const State &from, const State &to, bool doMovesCount) const
{
    const bool isMoved = from.area != to.area;
    const bool isRaised = from.zIndex != to.zIndex;
    const bool isMove = isMoved || isRaised;
    return {isMoved, isRaised, (doMovesCount || !isMove) && isOtherContent(from, to), isMove};
}

void SharedStatus::keep(const State &state, const News &news)
{
    setLastPlace(state.area, state.zIndex);
    if (news.content)
        m_last.tail = state.tail;
}

void SharedStatus::send(const State &state, bool isFirstOnItsWay, bool doMovesCount)
{
    if (isFirstOnItsWay) {
        m_before = m_last;
        m_sent = {};
    }
    const bool isNew = m_last.area.isNull();
    const News news = difference(m_last, state, doMovesCount);
    m_sent.area |= news.area;
    m_sent.order |= news.order;
    m_sent.content |= news.content || isNew;
    if (news.isMove && !isNew) {
        if (!m_sinceMove.isValid() || m_sinceMove.hasExpired(NewsTakesMs))
            m_left.clear();
        m_left.append(m_last);
        m_sinceMove.start();
    }
    keep(state, news);
}

template <class Part>
bool SharedStatus::hasLeft(Part State::*part, const Part &value) const
{
    return std::any_of(m_left.begin(), m_left.end(), [&](const State &left) { return left.*part == value; });
}

SharedStatus::News SharedStatus::receive(const State &state, bool doMovesCount)
{
    News news = difference(m_last, state, doMovesCount);
    const bool hasJustMoved = m_sinceMove.isValid() && !m_sinceMove.hasExpired(NewsTakesMs);
    if (hasJustMoved && isOtherContent(m_last, state)) {
        // Who has changed the content before he heard of the move has not moved the window back.
        const bool isOldArea = hasLeft(&State::area, state.area);
        const bool isOldOrder = hasLeft(&State::zIndex, state.zIndex);
        news.isMove = (news.area && !isOldArea) || (news.order && !isOldOrder);
        news.content = doMovesCount || !news.isMove;
        news.area = !isOldArea;
        news.order = true; // he may have raised it himself: all count from the same number
    } else {
        news.area = news.order = true; // also when the window stands elsewhere only here
    }
    keep(state, news);
    return news;
}

SharedStatus::News SharedStatus::merge(const State &state, bool doMovesCount)
{
    const News theirs = difference(m_before, state, doMovesCount);
    m_before = state;
    return {theirs.area && !m_sent.area, theirs.order && !m_sent.order, theirs.content && !m_sent.content,
        theirs.isMove};
}
