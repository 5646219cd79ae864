// What the pages of slide decks ask the service for.

#include "cloud/cloudroute.h"
#include "cloud/documenttoken.h"

#include <QCoreApplication>
#include <QJsonArray>
#include <QJsonObject>

namespace {

constexpr int NotSignedIn = 401;
constexpr int Forbidden = 403;
constexpr int Granted = 1;

// The script of that name, which the client has anyway.
const CloudRoute channel("client/webchannel/", [](const CloudRequest &) {
    return CloudAnswer::file(
        QCoreApplication::applicationDirPath() + QStringLiteral("/html/js/qwebchannel.js"));
});

// The slides of an online document, for whoever may open it.
const CloudRoute document("client/eppt/deck/", [](const CloudRequest &request) {
    const QJsonObject claims = documentToken(request);
    if (claims.isEmpty())
        return CloudAnswer::refused(NotSignedIn);
    if (claims.value(QStringLiteral("permission")).toInt() != Granted)
        return CloudAnswer::refused(Forbidden);

    const QString name = request.path.section(QLatin1Char('/'), -1);
    const QString folder
        = QCoreApplication::applicationDirPath() + QStringLiteral("/../samples/slides/disk/");
    const CloudAnswer file = CloudAnswer::file(folder + name + QStringLiteral("/deck.js"));
    if (file.status != 200)
        return file;
    const QByteArray list = file.content();
    CloudAnswer answer;
    answer.contentType = "application/json";
    // The list is a script for the other pages: what it gives to the window is JSON.
    const int begin = list.indexOf('[');
    answer.body = R"({"root": "/courseware/)" + name.toUtf8() + R"(/", "slides": )"
        + list.mid(begin, list.lastIndexOf(']') + 1 - begin) + '}';
    return answer;
});

} // namespace
