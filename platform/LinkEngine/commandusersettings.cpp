#include "commandusersettings.h"

#include "model.h"

bool CommandUserSettings::isAuthorized(quint64 uid) const
{
    const auto model = Model::getInstance();
    return model && model->isTeacherLike(uid);
}

bool CommandUserSettings::setAuthorized(quint64, bool)
{
    return false;
}

CommandSingleUserSettings::CommandSingleUserSettings(quint64 uid, QObject *parent)
    : QObject(parent)
    , m_uid(uid)
{ }

bool CommandSingleUserSettings::isAuthorized() const
{
    const auto model = Model::getInstance();
    return model && model->getCommandUserSettings()->isAuthorized(m_uid);
}
