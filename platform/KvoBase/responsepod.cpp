/*
 * Reads the service's JSON envelope out of the raw body on demand. Each JSON getter parses the
 * body again, and a part that is absent, malformed or of another type comes out as an empty
 * object, an empty array or 0, not as an error.
 */
#include "responsepod.h"

#include "kvobaseutils.h"

#include <QJsonDocument>

ResponsePod::ResponsePod(int networkError, QString errorText, QByteArray body)
    : m_networkError(networkError)
    , m_errorText(std::move(errorText))
    , m_body(std::move(body))
{ }

int ResponsePod::pareseErrorNo() const
{
    return errorInfo().value(QLatin1String("errno")).toInt();
}

QString ResponsePod::text() const
{
    // isOk() judges only the exchange, so a refusal by the service is still read from error_info.
    return isOk() ? KvoBaseUtils::jsonObjectToString(errorInfo()) : m_errorText;
}

QJsonObject ResponsePod::errorInfo() const
{
    return getJsonObject().value(QLatin1String("error_info")).toObject();
}

QJsonObject ResponsePod::getJsonObject() const
{
    return QJsonDocument::fromJson(m_body).object();
}

QJsonObject ResponsePod::getDataJsonObject() const
{
    return getJsonObject().value(QLatin1String("data")).toObject();
}

QJsonArray ResponsePod::getDataJsonArray() const
{
    return getJsonObject().value(QLatin1String("data")).toArray();
}
