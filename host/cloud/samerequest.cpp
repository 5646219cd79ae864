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
    const QJsonObject former = QJsonDocument::fromJson(WholeFile::read(path)).object();
    if (!former.isEmpty())
        return CloudAnswer::success(former);

    const CloudAnswer answer = perform();
    const QJsonObject made = QJsonDocument::fromJson(answer.body)[QStringLiteral("data")].toObject();
    if (!made.isEmpty() && answers.mkpath(QStringLiteral("."))) { // else it failed
        for (const QFileInfo &old : answers.entryInfoList(QDir::Files, QDir::Time).mid(MostAnswers))
            QFile::remove(old.filePath());
        WholeFile::write(path, QJsonDocument(made).toJson());
    }
    return answer;
}
