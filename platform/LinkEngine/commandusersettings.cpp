/*
 * Decides who may operate shared windows, by role or by a set of users. setAuthorized() only sends
 * the wish over the link; the set itself changes in change() and takeAll(), which are open to
 * Model alone.
 */
#include "commandusersettings.h"

#include "classroomlink.h"
#include "model.h"

CommandUserSettings::CommandUserSettings(Model *model)
    : m_model(model)
{ }

bool CommandUserSettings::isAuthorized(quint64 uid) const
{
    if (!m_model)
        return false;
    // The set is searched by real ids, so 0 is first turned into the local user's id.
    return m_model->isTeacherLike(uid) || m_authorized.count(uid ? uid : m_model->m_session.userId) > 0;
}

bool CommandUserSettings::setAuthorized(quint64 uid, bool authorized)
{
    return m_model && m_model->isTeacherLike(0) && !m_model->isTeacherLike(uid)
        && m_model->m_link->send({Message::Authority, {}, toBytes(AuthorityChange{uid, authorized})});
}

void CommandUserSettings::change(quint64 uid, bool authorized)
{
    // Giving twice, or taking what was not given, changes nothing in the set and emits nothing.
    const bool isNew = authorized ? m_authorized.insert(uid).second : m_authorized.erase(uid) > 0;
    if (isNew)
        emit authorizeStateChanged(uid, authorized);
}

void CommandUserSettings::takeAll()
{
    // The set is empty before the first signal, so a slot that asks isAuthorized() sees the final
    // state, and one that leads to change() cannot disturb the loop.
    for (const quint64 uid : std::exchange(m_authorized, {}))
        emit authorizeStateChanged(uid, false);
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
