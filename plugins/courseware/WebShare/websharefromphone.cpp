/*
 * Takes the address out of what a phone has sent, provided that it was sent for the request that
 * is waiting.
 */
#include "WebShare/websharefromphone.h"

#include "WebShare/sharedaddress.h"

#include <KvoBase/kvobaseutils.h>

#include <QJsonArray>
#include <QJsonDocument>

QString addressFromPhone(const QString &appendix, const QString &sent, const QString &requestId)
{
    const QJsonObject request = KvoBaseUtils::stringToJsonObject(appendix);
    // An empty id is refused first: a missing field reads as an empty string too, and would match
    // it.
    if (requestId.isEmpty() || request.value(QLatin1String("requestUUid")).toString() != requestId)
        return QString();
    const QJsonArray list = QJsonDocument::fromJson(sent.toUtf8()).array();
    return SharedAddress::fromOutside(list.first().toString());
}
