/*
 * Answers questions about the class from values that are fixed when the object is made.
 */
#pragma once

#include "classroomsession.h"

// What kind of class this is.
class CommandClassroomState final
{
public:
    explicit CommandClassroomState(const ClassroomSession &session);

    ClassroomType getType() const { return m_type; }
    ServerProxy::ClassType getSourceType() const { return m_sourceType; }
    // This and isSlaveClassroom() compare the same m_side, so at most one of them is true.
    bool isMasterClassroom() const { return m_side == ClassroomSession::MasterRoom; }
    bool isSlaveClassroom() const { return m_side == ClassroomSession::SlaveRoom; }
    // The two joint questions are other names for the two above, and have to keep giving the same
    // answers.
    bool isJointMasterClass() const { return isMasterClassroom(); }
    bool isJointSlaveClass() const { return isSlaveClassroom(); }
    // The argument is ignored: true and false give the same name.
    QString getName(bool) const { return m_name; }
    quint64 getClassroomId() const { return m_classroomId; }
    quint64 getMasterClassId() const { return m_masterClassroomId; } // 0 but in a slave classroom
    quint64 getMasterCourseId() const { return m_masterCourseId; }
    uchar getLocalPersonRoleInClass() const { return m_role; } // a ClassroomSession::Role

private:
    // As all fields are const, the object cannot be assigned to; another session needs another
    // object.
    const ClassroomType m_type;
    const ServerProxy::ClassType m_sourceType;
    const ClassroomSession::Side m_side;
    const QString m_name;
    const quint64 m_classroomId;
    const quint64 m_masterClassroomId;
    const quint64 m_masterCourseId;
    const uchar m_role;
};
