#include "onlinedoctoken.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/avatarmanager.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/edocjwt.h>

QString onlineDocToken(const QJsonObject &permissionInfo, int permission, const QString &server)
{
    const auto *engine = KvoEngine::CoreEngine::instance();
    const QString avatar = KvoBaseUtils::urlSplicing(
        {engine->webHost(), AvatarManager::instance().getUserAvatarUrl(engine->userId()).toString()});
    return KvoUtils::jwtToken(
        KvoUtils::getPayloadObj(KvoUtils::getEdocJwtInfo(permissionInfo, QString::number(engine->userId()),
            engine->nickname(), avatar, QUrl(engine->webHost()).host(), QUrl(server).host(), permission)));
}
