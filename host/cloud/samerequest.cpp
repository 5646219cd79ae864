#include "samerequest.h"

#include "clouddata.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/wholefile.h>

#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>

CloudAnswer SameRequest::once(const CloudRequest &request, const std::function<CloudAnswer()> &perform)
{
    constexpr int MostAnswers = 500;
    const QByteArray id = request.headers.value("idempotency-key");
    if (id.isEmpty())
        return perform();

    const QDir answers(CloudData::path(QStringLiteral("answers")));
    const QString path = answers.filePath(
        QString::fromLatin1(contentVersion(request.fields.value(QStringLiteral("UID")).toUtf8() + ' ' + id)));
    CloudAnswer answer = CloudAnswer::success({});
    answer.body = WholeFile::read(path);
    if (!answer.body.isEmpty())
        return answer;

    answer = perform();
    const QJsonValue info = QJsonDocument::fromJson(answer.body)[QStringLiteral("error_info")];
    const bool isDone = info[QStringLiteral("errno")] == 1;
    if (isDone && answers.mkpath(QStringLiteral("."))) {
        for (const QFileInfo &old : answers.entryInfoList(QDir::Files, QDir::Time).mid(MostAnswers))
            QFile::remove(old.filePath());
        WholeFile::write(path, answer.body);
    }
    return answer;
}
