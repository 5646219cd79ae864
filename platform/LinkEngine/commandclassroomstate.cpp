/*
 * Copies the session's values once, so that a later change to the session does not show in this
 * object.
 */
#include "commandclassroomstate.h"

CommandClassroomState::CommandClassroomState(const ClassroomSession &session)
    : m_type(session.type)
    , m_sourceType(session.sourceType)
    , m_side(session.side)
    , m_name(session.classroomName)
    , m_classroomId(session.classroomId)
    , m_masterClassroomId(session.masterClassroomId)
    , m_masterCourseId(session.masterCourseId)
    , m_role(session.role)
{ }
