#include "classroles.h"

#include <LinkEngine/commandusersettings.h>
#include <LinkEngine/model.h>

bool ClassRoles::isStudentLike()
{
    const auto model = Model::getInstance();
    return model && (model->isStudent(0) || model->isAuditorLike(0));
}

bool ClassRoles::onlyFollows()
{
    return isStudentLike() && !CommandSingleUserSettings(Model::getLocalUserId()).isAuthorized();
}

bool ClassRoles::maySwitchSync()
{
    const auto model = Model::getInstance();
    return !model || model->isTeacherLike(0) || model->isGroupLeader(0);
}

bool ClassRoles::leadsExtendedScreen()
{
    const auto model = Model::getInstance();
    return !model || model->isTeacher(0)
        || (model->isTeacherAssistant(0) && model->isFirstAuthorized(true) && model->isClientIdMinimum());
}

bool ClassRoles::teachesInMasterRoom()
{
    const auto model = Model::getInstance();
    return model && model->isTeacher(0) && model->getCommandClassroomState()
        && model->getCommandClassroomState()->isMasterClassroom();
}
