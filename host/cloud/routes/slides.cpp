// What the pages of slide decks ask the service for.

#include "cloud/cloudroute.h"
#include "cloud/localsecrets.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QMessageAuthenticationCode>

namespace {

constexpr int NotSignedIn = 401;
constexpr int Forbidden = 403;
constexpr int Granted = 1;

CloudAnswer refused(int status)
{
    CloudAnswer answer;
    answer.status = status;
    return answer;
}

// The claims of a token of ours that still holds; else empty.
QJsonObject claimsOf(const QByteArray &authorization)
{
    const auto decoded
        = [](const QByteArray &part) { return QByteArray::fromBase64(part, QByteArray::Base64UrlEncoding); };
    const QList<QByteArray> parts = authorization.mid(int(qstrlen("Bearer "))).split('.');
    const QByteArray secret = LocalSecrets::value("OnlineDoc/TokenSecret");
    if (parts.size() != 3 || secret.isEmpty()
        || decoded(parts[2])
            != QMessageAuthenticationCode::hash(
                parts[0] + '.' + parts[1], secret, QCryptographicHash::Sha256))
        return QJsonObject();
    const QJsonObject claims = QJsonDocument::fromJson(decoded(parts[1])).object();
    const bool holds = claims.value(QStringLiteral("exp")).toDouble() > QDateTime::currentSecsSinceEpoch();
    return holds ? claims : QJsonObject();
}

// Page-side scripts that the client has anyway.
const CloudRoute channel("client/player/qwebchannel.js", [](const CloudRequest &) {
    return CloudAnswer::file(
        QCoreApplication::applicationDirPath() + QStringLiteral("/html/js/qwebchannel.js"));
});

// The slides of an online document, for whoever may open it.
const CloudRoute document("client/eppt/deck/", [](const CloudRequest &request) {
    const QJsonObject claims = claimsOf(request.headers.value("authorization"));
    if (claims.isEmpty())
        return refused(NotSignedIn);
    if (claims.value(QStringLiteral("permission")).toInt() != Granted)
        return refused(Forbidden);

    const QString name = request.path.section(QLatin1Char('/'), -1);
    const QString folder
        = QCoreApplication::applicationDirPath() + QStringLiteral("/../samples/slides/disk/");
    CloudAnswer list = CloudAnswer::file(folder + name + QStringLiteral("/deck.js"));
    if (list.status != 200)
        return list;
    CloudAnswer answer;
    answer.contentType = "application/json";
    // The list is a script for the other pages: what it gives to the window is JSON.
    const int begin = list.body.indexOf('[');
    answer.body = R"({"root": "/courseware/)" + name.toUtf8() + R"(/", "slides": )"
        + list.body.mid(begin, list.body.lastIndexOf(']') + 1 - begin) + '}';
    return answer;
});

} // namespace
