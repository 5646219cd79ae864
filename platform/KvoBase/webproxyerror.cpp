#include "webproxyerror.h"

#include <QNetworkReply>

namespace {

// Result codes of the cloud service.
enum ServiceError {
    IncompleteParameters = 100,
    UnknownError = 104,
    NotAllowed = 105,
    BeingConverted = 107,
};

const char *networkTextId(int networkError)
{
    switch (networkError) {
    case QNetworkReply::TimeoutError:
        return "ID_WebProxyError_Timeout";
    case QNetworkReply::ContentNotFoundError:
    case QNetworkReply::ContentGoneError:
        return "ID_WebProxyError_NotFound";
    default:
        return "ID_WebProxyError_NoConnection";
    }
}

const char *serviceTextId(int errorNo)
{
    switch (errorNo) {
    case IncompleteParameters:
        return "ID_WebProxyError_IncompleteOrIncorrectParameters";
    case NotAllowed:
        return "ID_WebProxyError_NotAllowed";
    case BeingConverted:
        return "ID_WebRelayEngine_FileIsBeingConverted";
    case UnknownError:
    default:
        return "ID_WebProxyError_UnknownError";
    }
}

} // namespace

QString WebProxyError::convertGeneralError(int networkError, int errorNo)
{
    return qtTrId(networkError != 0 ? networkTextId(networkError) : serviceTextId(errorNo));
}

QString WebProxyError::convertGetSharedFilesError(int networkError, int errorNo, const QString &text)
{
    return text.isEmpty() ? convertGeneralError(networkError, errorNo) : text;
}

QString WebProxyError::convertGetTransFilesError(int networkError, int errorNo, const QString &text)
{
    return text.isEmpty() ? convertGeneralError(networkError, errorNo) : text;
}
