#pragma once

#include <KvoUtils/iclassroommgr.h>

// Tells the plugins whether the user is in a class.
class ClassRoomMgr final : public IClassRoomMgr
{
    Q_OBJECT

public:
    bool isClassroomOpened() const override { return m_opened; }
    void setClassroomOpened(bool opened) { m_opened = opened; }

private:
    bool m_opened = false;
};
