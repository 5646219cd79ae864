#include "lmspagebridges.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <LinkEngine/model.h>

void TempLMSBridgeForHomeworkTempaleFromCloudBridge::reloadMainWidget()
{
    emit ImSignalObject::instance()->refreshHomework();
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
