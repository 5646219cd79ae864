/*
 * Unpacks replies of the cloud into plain arguments for a handler. Most functions read fields from
 * the reply's data object and pass the network error and the service's errorNo beside them.
 * Handlers are called on failure too, so they must check both numbers before they use the data. A
 * missing field arrives as 0 or an empty string, and the response itself must not be null.
 */
#include "kvohttpresponseparser.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/responsepod.h>
#include <KvoBase/webproxyerror.h>

void KvoHttpResponseParser::parseTransFileDetail(const Response &response, const FileDetailHandler &handler)
{
    const QJsonObject data = response->getDataJsonObject();
    // Going through QVariant lets an id come as a number or as text. Text keeps all its digits,
    // while a JSON number held as a double is exact only up to 2^53. The record in "file" must be
    // text already, since an object would give an empty string. Only moderationState 1 counts as
    // foul, so a reply without it doesn't.
    handler(data.value(QLatin1String("ownerUid")).toVariant().toULongLong(),
        data.value(QLatin1String("path")).toString(), data.value(QLatin1String("file")).toString(),
        response->networkError(), response->pareseErrorNo(), QString(),
        data.value(QLatin1String("moderationState")).toInt() == 1,
        data.value(QLatin1String("moderationReplace")).toString());
}

void KvoHttpResponseParser::parseTransFileDetailWithoutLogin(
    const Response &response, const FileDetailHandler &handler)
{
    // The reply has the same fields with or without a login, so one reader serves both.
    parseTransFileDetail(response, handler);
}

void KvoHttpResponseParser::parseRequestSharedFileDetail(
    const Response &response, const FileDetailHandler &handler)
{
    parseTransFileDetail(response, handler);
}

void KvoHttpResponseParser::parseRequestDownloadSoureceFile(
    const Response &response, const DownloadUrlHandler &handler)
{
    // Only the path is taken from the data; the caller puts the server before it.
    handler(response->getDataJsonObject().value(QLatin1String("path")).toString(), response->networkError(),
        response->pareseErrorNo(), QString());
}

void KvoHttpResponseParser::parseRequestDownloadSharedFileUrl(
    const Response &response, const DownloadUrlHandler &handler)
{
    parseRequestDownloadSoureceFile(response, handler);
}

void KvoHttpResponseParser::parseOnlineDocPermission(
    const Response &response, const std::function<void(int errNo, const QString &data)> &handler)
{
    // The object is turned back into text. The handler gets no network error and has errorNo alone
    // to judge by.
    handler(response->pareseErrorNo(), KvoBaseUtils::jsonObjectToString(response->getDataJsonObject()));
}

void KvoHttpResponseParser::parseOnlineDocCreate(const Response &response,
    const std::function<void(quint64 userFileId, quint64 fileId, const QString &fileKey,
        const QString &filePath, int networkError, int errorNo, const QString &errorString)> &handler)
{
    const QJsonObject data = response->getDataJsonObject();
    // Gives a null variant for a missing field, which the conversions below turn into 0 or an
    // empty string.
    const auto value = [&data](const char *name) { return data.value(QLatin1String(name)).toVariant(); };
    const int errorNo = response->pareseErrorNo();
    // Unlike the other readers here, this one fills the error text, made from both error numbers.
    handler(value("userFileId").toULongLong(), value("fileId").toULongLong(), value("fileKey").toString(),
        value("filePath").toString(), response->networkError(), errorNo,
        WebProxyError::convertGeneralError(response->networkError(), errorNo));
}

void KvoHttpResponseParser::commonParseDataObjectAndErrors(
    const Response &response, const DataObjectHandler &handler, bool)
{
    // Data and errors are passed on unjudged, and the bool changes nothing.
    handler(response->getDataJsonObject(), response->networkError(), response->pareseErrorNo(), QString());
}

void KvoHttpResponseParser::commonParseJsonArrayAndErrors(
    const Response &response, const DataArrayHandler &handler, bool)
{
    handler(response->getDataJsonArray(), response->networkError(), response->pareseErrorNo(), QString());
}

void KvoHttpResponseParser::parseRequestFilesTransitionState(
    const Response &response, const std::function<void(quint64, int)> &handler)
{
    const QJsonArray files = response->getDataJsonArray();
    // The handler takes a single file, so only a successful reply with exactly one entry counts. A
    // list of two gives id 0 and state 0, just as a failed request does.
    const bool isOne = response->isOk() && response->pareseErrorNo() == 1 && files.size() == 1;
    const QJsonObject file = isOne ? files.first().toObject() : QJsonObject();
    handler(file.value(QLatin1String("userFileId")).toVariant().toULongLong(),
        file.value(QLatin1String("transitionState")).toInt());
}

void KvoHttpResponseParser::pareseAddPrivateBookMarks(
    const Response &response, const std::function<void(int, int, int, const QString &)> &handler)
{
    // The bookmark's id is an int, unlike the 64-bit file ids above, and 0 if the reply has none.
    handler(response->getDataJsonObject().value(QLatin1String("id")).toVariant().toInt(),
        response->networkError(), response->pareseErrorNo(), QString());
}

void KvoHttpResponseParser::pareseDeletePrivateBookMarks(
    const Response &response, const std::function<void(int, int, const QString &)> &handler)
{
    // A deletion returns no data of interest, so the two error numbers are the whole result.
    handler(response->networkError(), response->pareseErrorNo(), QString());
}

void KvoHttpResponseParser::parseRequstLurlTransToSurl(
    const Response &response, const std::function<void(const QString &, int, int, const QString &)> &handler)
{
    // On a failure the short address may be empty, so callers look at the errors first.
    handler(response->getDataJsonObject().value(QLatin1String("url")).toString(), response->networkError(),
        response->pareseErrorNo(), QString());
}
