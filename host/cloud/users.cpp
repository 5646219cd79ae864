/*
 * Keeps names and teachers as two JSON objects in CloudData, with ids as keys, where a change
 * reads the whole list, alters one entry and hands the whole back.
 */
#include "users.h"

#include "clouddata.h"
#include "cloudmessages.h"

static const QString List = QStringLiteral("users"); // names, by id
static const QString Teachers = QStringLiteral("teachers"); // by id

QJsonObject Users::names()
{
    return CloudData::list(List);
}

bool Users::meet(const CloudRequest &request)
{
    const QString name = request.fields.value(QStringLiteral("userName"));
    // No name counts as success, and one kept earlier stays.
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

void Users::setTeacher(quint64 uid, bool isTeacher)
{
    QJsonObject all = CloudData::list(Teachers);
    const QString key = QString::number(uid);
    // Only the key counts: teachers() never reads the value. What the list already says isn't
    // written again.
    if (all.contains(key) == isTeacher)
        return;
    if (isTeacher)
        all.insert(key, true);
    else
        all.remove(key);
    CloudData::keep(Teachers, all);
}
