/*
 * Performs a request that bears an idempotency key once, and answers its repetitions with what
 * came of it. once() looks first among the answers still to come, then among those kept on the
 * disk, and calls perform() when neither has one. Kept answers outlive the process; awaited ones
 * live in memory and move to the disk when they are ready.
 */
#include "samerequest.h"

#include "clouddata.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/wholefile.h>

#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>

#include <map>
#include <optional>

namespace {

QDir made(const QString &folder)
{
    constexpr int Most = 500;
    const QDir answers(folder);
    answers.mkpath(QStringLiteral("."));
    // The list is sorted with the newest first, so mid() leaves the oldest: of 503 files the last
    // three go.
    for (const QFileInfo &old : answers.entryInfoList(QDir::Files, QDir::Time).mid(Most))
        QFile::remove(old.filePath());
    return answers;
}

void keep(const QString &path, const CloudAnswer &answer)
{
    const QJsonValue info = QJsonDocument::fromJson(answer.body)[QStringLiteral("error_info")];
    // An answer with another errno, or with none, is not written, so the same request is performed
    // afresh when it is repeated.
    if (info[QStringLiteral("errno")] == 1)
        WholeFile::writeUnsynced(path, answer.body);
}

// Nothing: there was none, or none that counts.
std::optional<CloudAnswer> keptIn(const QString &path)
{
    CloudAnswer answer = CloudAnswer::success({});
    answer.body = WholeFile::read(path);
    return answer.body.isEmpty() ? std::nullopt : std::optional(answer);
}

// Answers that come later, by the path where they will lie. Their client may ask again meanwhile.
std::map<QString, std::function<std::optional<CloudAnswer>()>> &awaited()
{
    // Each thread has its own map. It needs no lock, but a repetition finds the pending answer
    // only on the thread that took the first request.
    thread_local std::map<QString, std::function<std::optional<CloudAnswer>()>> answers;
    return answers;
}

CloudAnswer awaitedFor(const QString &path)
{
    CloudAnswer answer;
    // Whoever asks first once the answer is ready keeps it and removes the entry. Others waiting
    // for the same path then find no entry and read the disk; if nothing was kept there, they get
    // notKept().
    answer.later = [path]() -> std::optional<CloudAnswer> {
        const auto coming = awaited().find(path);
        if (coming == awaited().end())
            return keptIn(path).value_or(CloudAnswer::notKept());
        const std::optional<CloudAnswer> ready = coming->second();
        if (ready) {
            keep(path, *ready);
            awaited().erase(coming);
        }
        return ready;
    };
    return answer;
}

} // namespace

CloudAnswer SameRequest::once(const CloudRequest &request, const std::function<CloudAnswer()> &perform)
{
    const QByteArray id = request.headers.value("idempotency-key");
    if (id.isEmpty())
        return perform();

    static const QDir answers = made(CloudData::path(QStringLiteral("answers"))); // tidied up once
    // With the UID in the name, two users who send the same key do not get each other's answers.
    const QString path = answers.filePath(
        QString::fromLatin1(contentVersion(request.fields.value(QStringLiteral("UID")).toUtf8() + ' ' + id)));
    // This has to come before perform(): a pending answer is not on the disk yet, and the work
    // would be done twice.
    if (awaited().count(path) > 0)
        return awaitedFor(path);
    if (const std::optional<CloudAnswer> former = keptIn(path))
        return *former;

    const CloudAnswer answer = perform();
    if (answer.later) {
        awaited()[path] = answer.later;
        return awaitedFor(path);
    }
    keep(path, answer);
    return answer;
}
