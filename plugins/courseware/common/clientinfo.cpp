#include "clientinfo.h"

#include <KvoBase/kvobaseutils.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QJsonArray>

namespace {

int classroomType(Model &model)
{
    enum { Local = 0, Single = 1, JointMaster = 11, JointSlave = 12 };
    const CommandClassroomState &state = *model.getCommandClassroomState();
    if (model.isLocalClassroom())
        return Local;
    if (state.isJointMasterClass())
        return JointMaster;
    return state.isJointSlaveClass() ? JointSlave : Single;
}

QJsonObject person(const Model &model, quint64 uid, int role, bool isOnline)
{
    return {
        {QStringLiteral("uid"), qint64(uid)},
        {QStringLiteral("nickname"), model.getUserName(uid)},
        {QStringLiteral("role"), role},
        {QStringLiteral("online"), int(isOnline)},
    };
}

// While the class works in groups, its students see the teachers and their own group.
QJsonArray roster(const Model &model)
{
    QJsonArray list;
    for (const MessageProcessor::UserInfo &user : model.getAllUsers()) {
        const bool isInSameGroup = model.getGroupId(0) == model.getGroupId(user.uid);
        const bool isHidden
            = model.isStudent(user.uid) && !isInSameGroup && !model.getCommandGroup()->inMasterClassoom();
        if (!model.isAuditorLike(user.uid) && !isHidden)
            list.append(person(model, user.uid, user.identity, user.isOnline && isInSameGroup));
    }
    return list;
}

} // namespace

QJsonObject clientInfo(const QString &type)
{
    const auto model = Model::getInstance();
    if (!model) {
        qWarning() << "Model instance is null";
        return {};
    }
    if (type == QLatin1String("user"))
        return person(*model, Model::getLocalUserId(), model->getIdentity(0), true);
    if (type == QLatin1String("classroom"))
        return {{QStringLiteral("classroomid"), qint64(model->getClassroomId())},
            {QStringLiteral("classroomType"), classroomType(*model)}};
    if (type == QLatin1String("roster"))
        return {{QStringLiteral("rosterlist"), roster(*model)}};
    qWarning() << "Unknown type:" << type;
    return {};
}

QString onlineTeacherLikePersons()
{
    QJsonArray persons;
    const QPointer<Model> model = Model::getInstance();
    for (const quint64 uid : model ? model->getOnlinePersons() : std::set<quint64>()) {
        if (!model->isTeacherLike(uid))
            continue;
        persons.append(QJsonObject{{QStringLiteral("name"), model->getUserName(uid)},
            {QStringLiteral("uid"), QString::number(uid)},
            {QStringLiteral("clientOSFlag"), QString::number(model->getClientOSFlag(uid))},
            {QStringLiteral("clientType"), QString::number(model->getClientType(uid))}});
    }
    return KvoBaseUtils::jsonObjectToString({{QStringLiteral("teacherLikePersons"), persons}});
}
