#pragma once

#include "boardedit.h"

#include <QElapsedTimer>

#include <map>
#include <set>
#include <vector>

// What somebody writes in a text goes back step by step, and comes again. The others' letters stay.
class LetterSteps final
{
public:
    void wrote(const ChangeText &edit);
    // What takes back the last step, or does it again: without size and colour, the first one at this time
    // and the others behind it.
    std::vector<ChangeText> step(bool isAgain, const BoardItem &text, const BoardId &time);

private:
    struct Step
    {
        std::vector<BoardId> written;
        std::vector<BoardId> gone;
    };
    static void add(Step &step, const ChangeText &edit);
    std::vector<ChangeText> inverse(const Step &step, const BoardItem &text, BoardId time);
    std::set<BoardId> namesOf(const std::vector<BoardId> &letters) const;

    std::vector<Step> m_back;
    std::vector<Step> m_again;
    std::map<BoardId, BoardId> m_names; // of letters that came back: new ones, by those before
    QElapsedTimer m_lastWritten;
};
