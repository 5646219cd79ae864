#pragma once

#include <QByteArray>
#include <QElapsedTimer>
#include <QRect>
#include <QVector>

#include <algorithm>
#include <functional>

// What the others have of a window, wherever it stands here. Two members who change it at the same moment may
// mean different things, its place, its order or its content: this tells which of them a status is about.
class SharedStatus final
{
public:
    struct State
    {
        QRect area;
        uint zIndex = 0;
        QByteArray tail; // the kind's part
    };
    // What counts of a status.
    struct News
    {
        bool area;
        bool order;
        bool content;
        bool isMove; // its sender has moved or raised the window
    };

    // Whether two tails show the same: a kind may write what nobody has changed in other words.
    using Comparison = std::function<bool(const QByteArray &tail, const QByteArray &other)>;
    explicit SharedStatus(Comparison isSameContent)
        : m_isSameContent(std::move(isSameContent))
    { }

    const State &last() const { return m_last; }
    void setLastPlace(const QRect &area, uint zIndex);

    // isFirstOnItsWay: the class has confirmed all that this member sent before.
    void send(const State &state, bool isFirstOnItsWay, bool doMovesCount);
    // The same without a change of this member's.
    void repeat(const State &state, bool isFirstOnItsWay, bool doMovesCount);
    News receive(const State &state, bool doMovesCount);
    // A status that this member's own ones have overtaken: what they left alone.
    News merge(const State &state, bool doMovesCount);

private:
    News difference(const State &from, const State &to, bool doMovesCount) const;
    bool isOtherContent(const State &from, const State &to) const;
    bool hasLeft(const QByteArray &tail) const;
    void keep(const State &state, const News &news);

    // What this member has changed just now: others may not have heard of it.
    template <class Value>
    class Left
    {
    public:
        void add(const Value &value)
        {
            if (!isFresh())
                m_values.clear();
            m_values.append(value);
            m_since.start();
        }
        bool isFresh() const { return m_since.isValid() && !m_since.hasExpired(NewsTakesMs); }
        template <class Condition>
        bool any(Condition holds) const
        {
            return isFresh() && std::any_of(m_values.begin(), m_values.end(), holds);
        }
        bool contains(const Value &value) const { return isFresh() && m_values.contains(value); }

    private:
        static constexpr int NewsTakesMs = 2000; // on the slowest lines

        QVector<Value> m_values;
        QElapsedTimer m_since;
    };

    const Comparison m_isSameContent;
    State m_last;
    State m_before; // the statuses that are on their way from here,
    News m_sent{}; // which have changed this
    Left<QRect> m_leftAreas;
    Left<uint> m_leftOrders;
    Left<QByteArray> m_leftTails;
};
