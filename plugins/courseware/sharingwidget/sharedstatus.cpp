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

SharedStatus::News SharedStatus::difference(const State &from, const State &to, bool doMovesCount)
{
    News news{from.area != to.area, from.zIndex != to.zIndex, false};
    news.content = !to.tail.isEmpty() && from.tail != to.tail && (doMovesCount || !news.isMove());
    return news;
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
    m_sent = {m_sent.area || news.area, m_sent.order || news.order, m_sent.content || news.content || isNew};
    if (news.isMove() && !isNew) {
        if (!m_sinceMove.isValid() || m_sinceMove.hasExpired(NewsTakesMs))
            m_left.clear();
        m_left.append(m_last);
        m_sinceMove.start();
    }
    keep(state, news);
}

SharedStatus::News SharedStatus::receive(const State &state, bool doMovesCount)
{
    News news = difference(m_last, state, doMovesCount);
    const bool isNewContent = !state.tail.isEmpty() && state.tail != m_last.tail;
    if (news.isMove() && isNewContent && m_sinceMove.isValid() && !m_sinceMove.hasExpired(NewsTakesMs)) {
        // Who has changed the content before he heard of the move has not moved the window back.
        const auto isLeft = [this](auto part, const auto &value) {
            return std::any_of(
                m_left.begin(), m_left.end(), [&](const State &left) { return left.*part == value; });
        };
        news.area = news.area && !isLeft(&State::area, state.area);
        news.order = news.order && !isLeft(&State::zIndex, state.zIndex);
        news.content = doMovesCount || !news.isMove();
    }
    keep(state, news);
    return news;
}

SharedStatus::News SharedStatus::merge(const State &state, bool doMovesCount)
{
    const News theirs = difference(m_before, state, doMovesCount);
    m_before = state;
    return {theirs.area && !m_sent.area, theirs.order && !m_sent.order, theirs.content && !m_sent.content};
}
