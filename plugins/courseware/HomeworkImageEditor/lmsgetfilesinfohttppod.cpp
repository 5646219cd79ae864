/*
 * Posts a list of file ids with the sid and passes the reply on as a future. The caller gets the
 * promise at once, and the reply fills it later, whether it is good or not, so callers have to
 * check isOk().
 */
#include "lmsgetfilesinfohttppod.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/kvonetworkutil.h>

#include <QJsonDocument>

LMSGetFilesInfoHttpPod::Result LMSGetFilesInfoHttpPod::request(
    const QVector<QString> &fileIds, quint64 sid, QObject *context)
{
    QJsonArray ids;
    for (const QString &id : fileIds)
        ids.append(id);
    // The ids travel as the text of a JSON array in one form field: 12 and 34 become ["12","34"].
    const QString idText = QString::fromUtf8(QJsonDocument(ids).toJson(QJsonDocument::Compact));
    const QString url = KvoBaseUtils::urlSplicing(
        {KvoHttpManager::getDynamicCdn(), QLatin1String(CloudApi::HomeworkFilesInfo)});
    const auto task = KvoNetworkUtil::instance().getPostByUrlEncodeTask(
        url, {{QStringLiteral("fileIds"), idText}, {QStringLiteral("SID"), sid}});

    // Held by a shared pointer, so the callback keeps the promise alive after this method has
    // returned.
    const Result result(new kvo_async::SharedPromise<Answer>);
    task->run().then(context, [result](const std::shared_ptr<KvoNetworkResult> &reply) {
        result->setValue(Answer(FileInfo(reply->getDataJsonObject()), reply));
    });
    return result;
}
