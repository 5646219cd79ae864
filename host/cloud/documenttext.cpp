/*
 * Keeps texts of documents in memory under random paths and serves them as plain text files.
 * addressOfText() fills the cache and the route looks the path up in it; as each thread has a
 * cache of its own, both must run in the same thread.
 */
#include "documenttext.h"

#include "cloudroute.h"
#include "onlinedocument.h"

#include <KvoUtils/kvoutils.h>

#include <QCache>
#include <QUrl>
#include <QUuid>

namespace {

const QString FilesPath = QStringLiteral("client/document/files/");

QCache<QString, QByteArray> &texts()
{
    constexpr int MostBytes = 100'000'000;
    thread_local QCache<QString, QByteArray> files(MostBytes);
    return files;
}

const CloudRoute files(FilesPath, [](const CloudRequest &request) {
    const QByteArray *file = texts().object(request.path);
    if (!file)
        return CloudAnswer::notFound();
    CloudAnswer answer;
    answer.contentType = "text/plain; charset=utf-8";
    answer.body = *file;
    return answer;
});

} // namespace

QString addressOfText(const OnlineDocument &document)
{
    const QString name = KvoUtils::toPathEscaped(document.name()) + QStringLiteral(".txt");
    const QString path
        = FilesPath + QUuid::createUuid().toString(QUuid::WithoutBraces) + QLatin1Char('/') + name;
    const QByteArray text = document.text().toUtf8();
    // The cache owns the copy and counts its bytes as cost, so the least recently used texts go
    // first. The key is the path before percent-encoding.
    texts().insert(path, new QByteArray(text), text.size());
    return QLatin1Char('/') + QString::fromLatin1(QUrl::toPercentEncoding(path, "/"));
}
