#pragma once

#include <QJsonObject>
#include <QString>

// Who opens an online document, and what the cloud lets him do with it.
struct EdocJwtInfo
{
    QJsonObject permissionInfo; // as the cloud answered
    QString userId;
    QString nickname;
    QString avatarUrl;
    QString webHost; // names only
    QString serviceHost;
    int permission = 0; // 1: granted
};

namespace KvoUtils {

EdocJwtInfo getEdocJwtInfo(const QJsonObject &permissionInfo, const QString &userId, const QString &nickname,
    const QString &avatarUrl, const QString &webHost, const QString &serviceHost, int permission);

// The claims of his token, good for a day.
QJsonObject getPayloadObj(const EdocJwtInfo &info);

// A signed JSON web token (HS256). The secret is the setting "OnlineDoc/TokenSecret"; empty without one.
// Never write a token to a log.
QString jwtToken(const QJsonObject &payload);

QString renewedToken(const QString &token); // with the same claims, good for a day from now

} // namespace KvoUtils
