#pragma once

#include <mole/mole.h>

#include <QByteArray>
#include <QElapsedTimer>
#include <QRect>
#include <QVector>

#include <array>
#include <functional>

// What the class has of a window, wherever it stands here. Two members may change it at the same moment,
// before they have heard of each other, and a status holds all of it. So each says what it has changed. All
// members get the statuses in one order, take only that from each, and end with the same window.
class SharedStatus final
{
public:
    using Changes = StatusChanges::Fields;
    struct State
    {
        QRect area;
        uint zIndex = 0;
        QByteArray tail; // the kind's part
        quint64 opener = 0; // changes with the content: a page may name who explains it
    };

    // Whether two tails show the same: a kind may write what nobody has changed in other words.
    using Comparison = std::function<bool(const QByteArray &tail, const QByteArray &other)>;
    explicit SharedStatus(Comparison isSameContent)
        : m_isSameContent(std::move(isSameContent))
    { }

    const State &last() const { return m_last; }
    // What the class had, as far as this member has heard: without the changes that are on their way to it.
    const State &heard(int onTheirWay);
    // The last status from here takes in what another member has changed. Answers to such ones count on from
    // them while they are on their way: two who merge at the same pace would go on for ever.
    void noteMerge(int number);
    int nextMerge(int onTheirWay); // its number, from 1
    bool shows(const QByteArray &tail) const;
    void forget(); // what the class has: the window becomes another one
    // The content has gone on by itself, as a film does: the next status changes it, even to what it was
    // before.
    void expectNews() { m_isContentNews = true; }

    // What this member's next status has changed. onTheirWay: how many of this member's are not confirmed
    // yet. doMovesCount: a status that moves the window may change its content too.
    Changes send(const State &state, int onTheirWay, bool doMovesCount);
    // The same without a change of this member's.
    Changes repeat(const State &state, int onTheirWay);

    // What is to be taken from another member's status.
    Changes receive(const State &state, const MOLE::StatusFacts &facts, int onTheirWay, bool doMovesCount);

private:
    Changes changesTo(const State &state, bool doMovesCount) const;
    void keep(const State &state, Changes changes);
    static void take(const State &state, Changes changes, State &into);
    void startClocks(Changes changes);
    void forgetConfirmed(int onTheirWay);

    const Comparison m_isSameContent;
    struct Sent
    {
        State state;
        Changes changes;
        int merge = 0;
    };
    State m_last;
    State m_heard;
    bool m_isContentNews = false;
    QVector<Sent> m_sent; // the statuses that are on their way from here
    std::array<QElapsedTimer, 3> m_sinceChange; // of each field, or since the relay has it from here
};
