#include "users.h"

#include "clouddata.h"
#include "cloudmessages.h"

static const QString List = QStringLiteral("users"); // names, by id
static const QString Teachers = QStringLiteral("teachers"); // by id; false: assistants

QJsonObject Users::names()
{
    return CloudData::list(List);
}

bool Users::meet(const CloudRequest &request)
{
    const QString name = request.fields.value(QStringLiteral("userName"));
    if (name.isEmpty())
        return true;
    QJsonObject all = names();
    all.insert(request.fields.value(QStringLiteral("UID")), name);
    return CloudData::keep(List, all);
}

QSet<quint64> Users::teachers()
{
    const QJsonObject all = CloudData::list(Teachers);
    QSet<quint64> teachers;
    for (auto user = all.begin(); user != all.end(); ++user)
        teachers.insert(user.key().toULongLong());
    return teachers;
}

bool Users::isTeacher(quint64 uid)
{
    return CloudData::list(Teachers).value(QString::number(uid)).toBool();
}

void Users::setRole(quint64 uid, Role role)
{
    const QJsonObject before = CloudData::list(Teachers);
    QJsonObject all = before;
    const QString key = QString::number(uid);
    if (role == Student)
        all.remove(key);
    else
        all.insert(key, role == Teacher);
    if (all != before)
        CloudData::keep(Teachers, all);
}
