#pragma once

#include <QObject>

// The client's classroom manager, found in the object pool.
class IClassRoomMgr : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    virtual bool isClassroomOpened() const = 0;
};
