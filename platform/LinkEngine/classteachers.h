#pragma once

#include "message.h"

#include <map>
#include <vector>

// The teachers and assistants of a class, those among them who have gone, too. Members and relay both ask
// here: else a window could let its user do what the relay refuses.
class ClassTeachers final
{
public:
    // Whose line broke leads on for so long, and may be back.
    static constexpr qint64 ComesBackMs = 2 * 60 * 1000;

    static bool isRole(int role); // ClassroomSession::Role

    void hear(const Message &word); // Joined or Left, of any member

    bool contains(quint64 uid) const { return m_lastWords.count(uid) > 0; }
    bool isOneAwaited() const; // of whom the line broke just now
    std::vector<Message> lastWords() const;

private:
    std::map<quint64, Message> m_lastWords; // by user
};
