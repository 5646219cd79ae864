/*
 * Reads from a request's headers who asks and which versions he knows, and builds the answers.
 * Answers in JSON all go through reply(), bare statuses through refused(). An answer with a file
 * only names it; content() reads the bytes when they are wanted.
 */
#include "cloudmessages.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/wholefile.h>

#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <QMimeDatabase>

namespace {

CloudAnswer reply(int errorNo, const QJsonValue &data)
{
    const QJsonObject info{{QStringLiteral("errno"), errorNo}};
    CloudAnswer answer;
    answer.contentType = "application/json";
    answer.body
        = QJsonDocument(QJsonObject{{QStringLiteral("error_info"), info}, {QStringLiteral("data"), data}})
              .toJson(QJsonDocument::Compact);
    return answer;
}

} // namespace

bool CloudRequest::isForeign() const
{
    const QByteArray origin = headers.value("origin");
    // Browsers say "same-site" or "cross-site" for pages of other servers, but "same-origin" or
    // "none" for the server's own pages and typed addresses.
    return (!origin.isEmpty() && origin != "http://" + headers.value("host"))
        || headers.value("sec-fetch-site").endsWith("-site");
}

QByteArrayList CloudRequest::baseVersions() const // such as "1a2b", "3c4d"
{
    QByteArrayList versions;
    const QByteArrayList parts = headers.value("if-match").split('"');
    // Split at its quotes, "1a2b", "3c4d" has what stood between them at the odd places 1 and 3.
    for (int i = 1; i < parts.size(); i += 2)
        versions.append(parts.at(i));
    return versions;
}

bool CloudRequest::mayReplace(const QByteArray &content) const
{
    const QByteArrayList known = baseVersions();
    // A client that names no version may replace anything, and one that sends again what is
    // already there changes nothing.
    return known.isEmpty() || content == body || known.contains(contentVersion(content));
}

bool CloudRequest::isForScript() const
{
    const QByteArray use = headers.value("sec-fetch-dest");
    return headers.value("sec-fetch-site") == "same-origin"
        && (use == "script" || use.endsWith("worker") || use.endsWith("worklet"));
}

CloudAnswer CloudAnswer::success(const QJsonValue &data)
{
    // As errno, 1 stands for success.
    return reply(1, data);
}

CloudAnswer CloudAnswer::failure(int errorNo)
{
    return reply(errorNo, QJsonObject());
}

CloudAnswer CloudAnswer::notKept()
{
    constexpr int NotKept = 507;
    return failure(NotKept);
}

CloudAnswer CloudAnswer::file(const QString &path)
{
    // Opened only to learn whether it can be read.
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return notFound();

    CloudAnswer answer;
    answer.contentType = QMimeDatabase().mimeTypeForFile(path).name().toLatin1();
    answer.bodyFile = path;
    return answer;
}

QByteArray CloudAnswer::content() const
{
    return bodyFile.isEmpty() ? body : WholeFile::read(bodyFile);
}

CloudAnswer CloudAnswer::notFound()
{
    return refused(404);
}

CloudAnswer CloudAnswer::refused(int status)
{
    CloudAnswer answer;
    answer.status = status;
    return answer;
}

CloudAnswer CloudAnswer::elsewhere(const QByteArray &url)
{
    CloudAnswer answer = refused(302);
    answer.location = url;
    return answer;
}
