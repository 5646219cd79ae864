#pragma once

#include <KvoUtils/classroomconfig.h>

#include <QString>

enum ClassroomType {
    OrdinaryClassroom = 0,
    LimitedClassroom = 1, // only so many windows may be open
};

namespace ServerProxy {

enum ClassType {
    CourseClass = 0,
    ClusterClass = 2, // held for a group of the contacts, see KvoEngine::ContactsEngine
};

}

// What the client knows when it takes the user into a class.
struct ClassroomSession
{
    enum Role : uchar { Student = 1, Auditor = 2, Teacher = 3, Assistant = 4 };
    enum ClientType : quint32 { Phone = 0x1000000, Computer = 0x8000000 };
    // In a class of two rooms the teacher sits in the master room.
    enum Side : uchar { SingleRoom, MasterRoom, SlaveRoom };

    QString room; // who names the same room meets there
    quint64 userId = 0;
    QString userName;
    Role role = Student;
    uchar clientId = 0; // 0: the user's first client in this class
    quint32 clientType = Computer;
    uchar groupId = 0; // 0: in no group
    bool isGroupLeader = false;
    bool isPreparing = false; // the lesson has not begun yet
    bool isLocal = false; // a class without others: nobody is met there, whatever the room
    bool isTablet = false;

    ClassroomType type = OrdinaryClassroom;
    ServerProxy::ClassType sourceType = ServerProxy::CourseClass;
    Side side = SingleRoom;
    QString classroomName;
    quint64 classroomId = 0;
    quint64 courseId = 0;
    quint64 schoolId = 0;
    // Of the master room, in a slave room.
    quint64 masterClassroomId = 0;
    quint64 masterCourseId = 0;
    ClassroomConfig organization;
};
