#include "sharedstatus.h"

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
    const State last = m_last;
    repeat(state, isFirstOnItsWay, doMovesCount);
    if (last.area.isNull()) {
        m_sent.content = true;
        return;
    }
    const News news = difference(last, state, doMovesCount);
    m_sent.area |= news.area;
    m_sent.order |= news.order;
    m_sent.content |= news.content;
    if (news.area)
        m_leftAreas.add(last.area);
    if (news.order)
        m_leftOrders.add(last.zIndex);
    if (news.content)
        m_leftTails.add(last.tail);
}

void SharedStatus::repeat(const State &state, bool isFirstOnItsWay, bool doMovesCount)
{
    if (isFirstOnItsWay) {
        m_before = m_last;
        m_sent = {};
    }
    keep(state, difference(m_last, state, doMovesCount));
}

SharedStatus::News SharedStatus::receive(const State &state, bool doMovesCount)
{
    News news = difference(m_last, state, doMovesCount);
    const bool hasJustMoved = m_leftAreas.isFresh() || m_leftOrders.isFresh();
    if (hasJustMoved && isOtherContent(m_last, state)) {
        // Who has changed the content before he heard of the move has not moved the window back.
        const bool isOldArea = m_leftAreas.contains(state.area);
        const bool isOldOrder = m_leftOrders.contains(state.zIndex);
        news.isMove = (news.area && !isOldArea) || (news.order && !isOldOrder);
        news.content = doMovesCount || !news.isMove;
        news.area = !isOldArea;
        news.order = true; // he may have raised it himself: all count from the same number
    } else {
        news.area = news.order = true; // also when the window stands elsewhere only here
    }
    if (news.isMove && hasLeft(state.tail))
        news.content = false; // and the other way round
    keep(state, news);
    return news;
}

// Whatever its sender has not heard of yet is no change of his.
SharedStatus::News SharedStatus::merge(const State &state, bool doMovesCount)
{
    const News theirs = difference(m_before, state, doMovesCount);
    m_before = state;
    return {theirs.area && !m_sent.area && !m_leftAreas.contains(state.area),
        theirs.order && !m_sent.order && !m_leftOrders.contains(state.zIndex),
        theirs.content && !m_sent.content && !hasLeft(state.tail), theirs.isMove};
}

bool SharedStatus::hasLeft(const QByteArray &tail) const
{
    return m_leftTails.any(
        [&](const QByteArray &left) { return left == tail || m_isSameContent(left, tail); });
}
