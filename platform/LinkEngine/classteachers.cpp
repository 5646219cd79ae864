/*
 * Keeps the last word of each teacher or assistant by user, so that contains() still knows one who
 * has left. A word with another role takes its user out again.
 */
#include "classteachers.h"

#include "classroomsession.h"

#include <algorithm>

namespace {

constexpr size_t MostTeachers = 1000; // far above what any class has

} // namespace

bool ClassTeachers::isRole(int role)
{
    return role == ClassroomSession::Teacher || role == ClassroomSession::Assistant;
}

void ClassTeachers::hear(const Message &word)
{
    MemberTraits traits{};
    if (!fromBytes(word.data, traits))
        return;
    if (!isRole(traits.role))
        m_lastWords.erase(word.uid);
    else if (contains(word.uid) || m_lastWords.size() < MostTeachers)
        m_lastWords[word.uid] = word;
}

bool ClassTeachers::isOneAwaited() const
{
    // A word of age 119999 ms still counts, one of 120000 ms does not, and neither does one whose
    // time is 0.
    return std::any_of(m_lastWords.begin(), m_lastWords.end(),
        [](const auto &word) { return word.second.time != 0 && word.second.age() < ComesBackMs; });
}

std::vector<Message> ClassTeachers::lastWords() const
{
    std::vector<Message> words;
    for (const auto &word : m_lastWords)
        words.push_back(word.second);
    return words;
}
