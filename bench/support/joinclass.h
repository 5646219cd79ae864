#pragma once

#include <LinkEngine/model.h>

// As a teacher, without any window.
inline void joinClass(const QString &room, quint64 uid)
{
    ClassroomSession session;
    session.room = room;
    session.userId = uid;
    session.role = ClassroomSession::Teacher;
    Model::join(session);
}
