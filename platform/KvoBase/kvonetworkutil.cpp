/*
 * Pairs each kind of request with the body encoding that belongs to it, form or JSON; nothing is
 * sent until the returned task's run() is called.
 */
#include "kvonetworkutil.h"

#include "webaccess.h"

#include <QUrl>

KvoNetworkUtil &KvoNetworkUtil::instance()
{
    // Built at the first call; C++ lets concurrent first callers wait for it.
    static KvoNetworkUtil util;
    return util;
}

std::shared_ptr<KvoNetworkPostUrlEncodeTask> KvoNetworkUtil::getPostByUrlEncodeTask(
    const QString &url, const QMap<QString, QVariant> &fields) const
{
    return std::make_shared<KvoNetworkPostUrlEncodeTask>(
        WebAccess::formRequest(QUrl(url)), WebAccess::formBody(fields));
}

std::shared_ptr<KvoNetworkTask> KvoNetworkUtil::getPostByJsonTask(
    const QString &url, const QMap<QString, QVariant> &fields) const
{
    return std::make_shared<KvoNetworkTask>(WebAccess::jsonRequest(QUrl(url)), WebAccess::jsonBody(fields));
}
