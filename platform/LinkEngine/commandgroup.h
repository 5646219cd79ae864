#pragma once

#include "classroomsession.h"

// Where the local member is while the class works in groups.
class CommandGroup final
{
public:
    explicit CommandGroup(const ClassroomSession &session)
        : m_isInGroup(session.groupId != 0)
    { }

    bool inMasterClassoom() const { return !m_isInGroup; } // with the teacher, who sees all groups

private:
    const bool m_isInGroup;
};
