#pragma once

#include <KvoUtils/iclassroommgr.h>
#include <LinkEngine/model.h>

// Tells the plugins whether the user is in a class.
class ClassRoomMgr final : public IClassRoomMgr
{
    Q_OBJECT

public:
    bool isClassroomOpened() const override { return Model::getInstance(); }
};
