#include "onlinedoctoken.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/kvosettings.h>
#include <KvoCoreEngine/avatarmanager.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>
#include <KvoUtils/edocjwt.h>

#include <QDebug>
#include <QRegularExpression>

#include <algorithm>

static EdocJwtInfo buildEdocJwtInfo(const QJsonObject &permissionInfo, int permission, const QUrl &page)
{
    const auto *engine = KvoEngine::CoreEngine::instance();
    const QString avatar = KvoBaseUtils::urlSplicing(
        {engine->webHost(), AvatarManager::instance().getUserAvatarUrl(engine->userId()).toString()});
    return KvoUtils::getEdocJwtInfo(permissionInfo, QString::number(engine->userId()), engine->nickname(),
        avatar, QUrl(engine->webHost()).host(), page.host(), permission);
}

void askOnlineDocPermission(QObject *asker, const QString &fileKey,
    const std::function<void(const QJsonObject &info, int permission)> &answer)
{
    KvoHttpManager::requestOnlineDocPermission(
        fileKey,
        [answer](const QSharedPointer<ResponsePod> &response) {
            using namespace KvoHttpResponseParser;
            commonParseDataObjectAndErrors(
                response, [&](const QJsonObject &info, int networkError, int errorNo, const QString &) {
                    const bool isGranted = errorNo == 1 && networkError == 0;
                    answer(isGranted ? info : QJsonObject(), errorNo == 1 ? int(isGranted) : errorNo);
                });
        },
        QSharedPointer<CommonPostParamPod>::create(0, asker));
}

// Others may put path and server together without a slash: then "@other.host" or ":8080" would be one.
QUrl onlineDocAddress(const QString &path)
{
    static const QRegularExpression pathBelow(
        QStringLiteral(R"(^/?(?![^/?#]*:)[\w%])"), QRegularExpression::UseUnicodePropertiesOption);
    if (!pathBelow.match(path).hasMatch())
        return QUrl();
    return QUrl(KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->epptHost(), path}));
}

QString onlineDocToken(const QJsonObject &permissionInfo, int permission, const QUrl &page)
{
    static const QStringList usual{QStringLiteral("/client/document/"), QStringLiteral("/client/eppt/")};
    const QStringList paths
        = KvoSettings::instance()->getSetting(QStringLiteral("OnlineDocuments/Pages"), usual).toStringList();
    const bool isMeant = std::any_of(paths.begin(), paths.end(),
        [&page](const QString &path) { return !path.isEmpty() && page.path().startsWith(path); });
    if (!isMeant) {
        qWarning() << "no token for this page, see the setting OnlineDocuments/Pages:" << page.path();
        return QString();
    }
    return KvoUtils::jwtToken(KvoUtils::getPayloadObj(buildEdocJwtInfo(permissionInfo, permission, page)));
}
