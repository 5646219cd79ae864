/*
 * Checks a JSON Web Token signed with HMAC-SHA256 and returns its claims.
 */
#include "documenttoken.h"

#include "localsecrets.h"

#include <QDateTime>
#include <QJsonDocument>
#include <QMessageAuthenticationCode>

QJsonObject documentToken(const CloudRequest &request)
{
    const auto decoded
        = [](const QByteArray &part) { return QByteArray::fromBase64(part, QByteArray::Base64UrlEncoding); };
    const QByteArray authorization = request.headers.value("authorization");
    const QList<QByteArray> parts = authorization.mid(int(qstrlen("Bearer "))).split('.');
    const QByteArray secret = LocalSecrets::value("OnlineDoc/TokenSecret");
    // The signature covers the first two parts as they were sent, still encoded. Without a secret
    // on this server no token holds.
    if (parts.size() != 3 || secret.isEmpty()
        || decoded(parts[2])
            != QMessageAuthenticationCode::hash(
                parts[0] + '.' + parts[1], secret, QCryptographicHash::Sha256))
        return QJsonObject();
    const QJsonObject claims = QJsonDocument::fromJson(decoded(parts[1])).object();
    // Both sides are in seconds. A token without "exp" counts as 0 and so as expired.
    const bool holds = claims.value(QStringLiteral("exp")).toDouble() > QDateTime::currentSecsSinceEpoch();
    return holds ? claims : QJsonObject();
}
