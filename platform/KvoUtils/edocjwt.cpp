/*
 * Builds and renews the signed tokens with which an online document is opened. A user's details
 * are gathered in an EdocJwtInfo, getPayloadObj() turns them into claims with a start and an
 * expiry, and jwtToken() signs those with the secret it reads from the settings at that call.
 * renewedToken() first takes the claims back out of an existing token, then has them signed again.
 * An empty string stands for "no token".
 */
#include "edocjwt.h"

#include <KvoBase/kvosettings.h>

#include <QDateTime>
#include <QDebug>
#include <QJsonDocument>
#include <QMessageAuthenticationCode>

namespace {

constexpr qint64 LifetimeSeconds = 24 * 60 * 60;
const QString ExpiryKey = QStringLiteral("exp");

// A token's parts are joined by dots and travel in URLs, so they use the URL alphabet and drop the
// '=' padding.
QByteArray encoded(const QByteArray &part)
{
    return part.toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals);
}

} // namespace

EdocJwtInfo KvoUtils::getEdocJwtInfo(const QJsonObject &permissionInfo, const QString &userId,
    const QString &nickname, const QString &avatarUrl, const QString &webHost, const QString &serviceHost,
    int permission)
{
    // Filled by position: a change in the order of the struct's fields must be repeated here, as
    // swapped strings would still compile.
    return {permissionInfo, userId, nickname, avatarUrl, webHost, serviceHost, permission};
}

QJsonObject KvoUtils::getPayloadObj(const EdocJwtInfo &info)
{
    const qint64 now = QDateTime::currentSecsSinceEpoch();
    return {
        {QStringLiteral("iat"), now},
        {ExpiryKey, now + LifetimeSeconds},
        {QStringLiteral("uid"), info.userId},
        {QStringLiteral("nickname"), info.nickname},
        {QStringLiteral("avatar"), info.avatarUrl},
        {QStringLiteral("webHost"), info.webHost},
        {QStringLiteral("serviceHost"), info.serviceHost},
        {QStringLiteral("permission"), info.permission},
        {QStringLiteral("document"), info.permissionInfo},
    };
}

QString KvoUtils::jwtToken(const QJsonObject &payload)
{
    const QByteArray secret = KvoSettings::instance()
                                  ->getSetting(QStringLiteral("OnlineDoc/TokenSecret"), QString())
                                  .toByteArray();
    if (secret.isEmpty()) {
        qWarning() << "Online documents can't be opened: there is no secret for their tokens";
        return QString();
    }
    const QByteArray content = encoded(R"({"alg":"HS256","typ":"JWT"})") + '.'
        + encoded(QJsonDocument(payload).toJson(QJsonDocument::Compact));
    // The signature covers these exact bytes, dot included, so the same content is signed and
    // sent.
    const QByteArray signature
        = QMessageAuthenticationCode::hash(content, secret, QCryptographicHash::Sha256);
    return QString::fromLatin1(content + '.' + encoded(signature));
}

QString KvoUtils::renewedToken(const QString &token)
{
    if (token.isEmpty())
        return QString(); // the page was to have none
    const QByteArray claims = token.section(QLatin1Char('.'), 1, 1).toLatin1();
    QJsonObject payload
        = QJsonDocument::fromJson(QByteArray::fromBase64(claims, QByteArray::Base64UrlEncoding)).object();
    // Replaces the old expiry; "iat" keeps the time of the first token.
    payload.insert(ExpiryKey, QDateTime::currentSecsSinceEpoch() + LifetimeSeconds);
    return jwtToken(payload);
}
