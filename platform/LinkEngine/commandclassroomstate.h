#pragma once

#include "classroomsession.h"

// What kind of class this is.
class CommandClassroomState final
{
public:
    explicit CommandClassroomState(const ClassroomSession &session);

    ClassroomType getType() const { return m_type; }
    bool isMasterClassroom() const { return m_side == ClassroomSession::MasterRoom; }
    bool isSlaveClassroom() const { return m_side == ClassroomSession::SlaveRoom; }
    QString getName(bool) const { return m_name; }
    quint64 getClassroomId() const { return m_classroomId; }

private:
    const ClassroomType m_type;
    const ClassroomSession::Side m_side;
    const QString m_name;
    const quint64 m_classroomId;
};
