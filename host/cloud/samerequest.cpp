#include "samerequest.h"

#include "clouddata.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/wholefile.h>

#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

QDir made(const QString &folder)
{
    constexpr int Most = 500;
    const QDir answers(folder);
    answers.mkpath(QStringLiteral("."));
    for (const QFileInfo &old : answers.entryInfoList(QDir::Files, QDir::Time).mid(Most))
        QFile::remove(old.filePath());
    return answers;
}

} // namespace

CloudAnswer SameRequest::once(const CloudRequest &request, const std::function<CloudAnswer()> &perform)
{
    const QByteArray id = request.headers.value("idempotency-key");
    if (id.isEmpty())
        return perform();

    static const QDir answers = made(CloudData::path(QStringLiteral("answers"))); // tidied up once
    const QString path = answers.filePath(
        QString::fromLatin1(contentVersion(request.fields.value(QStringLiteral("UID")).toUtf8() + ' ' + id)));
    CloudAnswer answer = CloudAnswer::success({});
    answer.body = WholeFile::read(path);
    if (!answer.body.isEmpty())
        return answer;

    answer = perform();
    const QJsonValue info = QJsonDocument::fromJson(answer.body)[QStringLiteral("error_info")];
    if (info[QStringLiteral("errno")] == 1)
        WholeFile::writeUnsynced(path, answer.body);
    return answer;
}
