#include "pagecode.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>

void PageCode::requestShortPath(
    const QString &page, QObject *receiver, const std::function<void(const QString &path)> &then)
{
    const auto onShort = [then](const QString &path, int, int errorNo, const QString &) {
        then(errorNo == 1 ? path : QString());
    };
    KvoHttpManager::requstLurlTransToSurl(
        page,
        [onShort](const QSharedPointer<ResponsePod> &response) {
            KvoHttpResponseParser::parseRequstLurlTransToSurl(response, onShort);
        },
        QSharedPointer<CommonPostParamPod>::create(0, receiver));
}

QString PageCode::addressOf(const QString &path)
{
    return KvoBaseUtils::urlSplicing({KvoBaseUtils::getDomainUrl(true, true), path});
}
