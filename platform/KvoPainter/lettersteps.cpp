/*
 * Keeps two stacks of steps, one to take back and one to do again. wrote() records what was typed
 * and empties the second. step() turns the last step of one stack into edits that fit the text as
 * it is now, and records these on the other. Letters that come back get new ids, so m_names leads
 * from the old ones to those in use.
 */
#include "lettersteps.h"

#include "boardletters.h"

#include <utility>

void LetterSteps::wrote(const ChangeText &edit)
{
    constexpr int PauseMs = 500; // begins a new step
    constexpr size_t MostSteps = 200;
    // So does taking something out behind new letters: who has wiped all wants those back, too.
    const bool goesOn = m_lastWritten.isValid() && m_lastWritten.elapsed() < PauseMs
        && (edit.gone.isEmpty() || m_back.back().written.empty());
    if (!goesOn)
        m_back.emplace_back();
    if (m_back.size() > MostSteps)
        m_back.erase(m_back.begin());
    add(m_back.back(), edit);
    m_again.clear();
    m_lastWritten.start();
}

void LetterSteps::add(Step &step, const ChangeText &edit)
{
    // Letters are numbered on from the edit's time: three written at clock 10 are 10, 11 and 12.
    for (int i = 0; i < edit.text.size(); ++i)
        step.written.push_back({edit.time.clock + i, edit.time.author});
    for (const ChangeText::Run &run : edit.gone) {
        for (int i = 0; i < run.count; ++i)
            step.gone.push_back({run.first.clock + i, run.first.author});
    }
}

std::vector<ChangeText> LetterSteps::step(bool isAgain, const BoardItem &text, const BoardId &time)
{
    std::vector<Step> &from = isAgain ? m_again : m_back;
    std::vector<Step> &to = isAgain ? m_back : m_again;
    std::vector<ChangeText> edits;
    // Steps that no longer change anything are dropped on the way, and the one that does is
    // popped, too.
    for (; edits.empty() && !from.empty(); from.pop_back()) // others have done it
        edits = inverse(from.back(), text, time);
    // The next letter then begins a new step. wrote() also relies on this: m_back may be empty
    // now, and it looks at the last step only while the timer is valid.
    m_lastWritten.invalidate();
    if (edits.empty())
        return edits;
    to.emplace_back();
    for (const ChangeText &edit : edits)
        add(to.back(), edit);
    return edits;
}

std::vector<ChangeText> LetterSteps::inverse(const Step &step, const BoardItem &text, BoardId time)
{
    const std::set<BoardId> written = namesOf(step.written);
    const std::set<BoardId> gone = namesOf(step.gone);
    ChangeText out;
    out.id = text.id;
    out.before = text.id;
    std::vector<ChangeText> edits;
    bool goesOn = false;
    for (const BoardLetter &letter : lettersOf(text)) {
        if (!letter.isGone && written.count(letter.id))
            takeOut(out, letter.id);
        // Each at its old place: those between them may come back, too.
        const bool comesBack = letter.isGone && gone.count(letter.id);
        // Neighbours that come back share one edit; any other letter between them begins a new
        // one.
        if (comesBack && !goesOn) {
            edits.emplace_back();
            edits.back().id = text.id;
            edits.back().time = time;
        }
        if (comesBack) {
            edits.back().before = letter.id;
            edits.back().text.append(letter.letter);
            m_names.emplace(letter.id, time);
            ++time.clock;
        }
        goesOn = comesBack;
    }
    out.time = time;
    if (!out.gone.isEmpty())
        edits.insert(edits.begin(), out);
    return edits;
}

std::set<BoardId> LetterSteps::namesOf(const std::vector<BoardId> &letters) const
{
    std::set<BoardId> names;
    for (BoardId letter : letters) {
        // A letter may have come back several times: with 5 to 20 and 20 to 31, this ends at 31.
        for (auto next = m_names.find(letter); next != m_names.end(); next = m_names.find(letter))
            letter = next->second;
        names.insert(letter);
    }
    return names;
}
