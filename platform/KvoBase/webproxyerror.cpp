/*
 * Turns the codes of a failed request into a translated text, and sorts service codes into kinds
 * that a caller can react to. A network error goes first: the service's code counts only when the
 * exchange itself went through. Two switch tables supply the text ids, and the public functions
 * differ in what they return when there is no entry or when the caller brings a text of its own.
 */
#include "webproxyerror.h"

#include "responsepod.h"

#include <QNetworkReply>

namespace {

// Result codes of the cloud service.
enum ServiceError {
    IncompleteParameters = 100,
    NotAllowed = 105,
    BeingConverted = 107,
    Others = 403,
    NoOriginal = 410,
    Outdated = 412,
    NotKept = 507,
    Blocked = 1023, // by moderation
};

// Negative, so that it can't collide with a QNetworkReply::NetworkError; -2 is taken by
// ResponsePod::CannotReadFile.
constexpr int CannotSaveFile = -1; // of a download

const char *networkTextId(int networkError)
{
    switch (networkError) {
    case QNetworkReply::TimeoutError:
        return "ID_WebProxyError_Timeout";
    case QNetworkReply::ContentNotFoundError:
    case QNetworkReply::ContentGoneError:
        return "ID_WebProxyError_NotFound";
    case ResponsePod::CannotReadFile:
        return "ID_WebProxyError_CannotReadFile";
    // Also for errors that a server reported itself, such as InternalServerError. So this table
    // has a text for any code, and the result is never null.
    default:
        return "ID_WebProxyError_NoConnection";
    }
}

const char *serviceTextId(int errorNo) // null: it has none of its own
{
    switch (errorNo) {
    case IncompleteParameters:
        return "ID_WebProxyError_IncompleteOrIncorrectParameters";
    case NotAllowed:
        return "ID_WebProxyError_NotAllowed";
    case BeingConverted:
        return "ID_WebRelayEngine_FileIsBeingConverted";
    case NotKept:
        return "ID_WebProxyError_NotKept";
    case NoOriginal:
        return "ID_WebProxyError_NoOriginal";
    case Blocked:
        return "ID_WebProxyError_Blocked";
    // Others and Outdated end here too: they have no text, but isOthers() and isOutdated()
    // recognize them.
    default:
        return nullptr;
    }
}

} // namespace

QString WebProxyError::convertGeneralError(int networkError, int errorNo)
{
    // A timeout together with 105 gives the timeout text, 0 with 105 the one for NotAllowed, and 0
    // with 412 the unknown error.
    const char *id = networkError != 0 ? networkTextId(networkError) : serviceTextId(errorNo);
    return qtTrId(id ? id : "ID_WebProxyError_UnknownError");
}

bool WebProxyError::isPassing(int errorNo)
{
    return errorNo == BeingConverted || errorNo == NotKept;
}

// The service has no code of its own for that.
bool WebProxyError::isMissing(int errorNo)
{
    // A request that really lacks a parameter therefore counts as missing too.
    return errorNo == IncompleteParameters;
}

bool WebProxyError::isOthers(int errorNo)
{
    return errorNo == Others;
}

bool WebProxyError::isOutdated(int errorNo)
{
    return errorNo == Outdated;
}

QString WebProxyError::convertGetSharedFilesError(int networkError, int errorNo, const QString &text)
{
    // The caller's text wins even over a network error; the codes matter only when it is empty.
    return text.isEmpty() ? convertGeneralError(networkError, errorNo) : text;
}

QString WebProxyError::convertGetTransFilesError(int networkError, int errorNo, const QString &text)
{
    return text.isEmpty() ? convertGeneralError(networkError, errorNo) : text;
}

QString WebProxyError::convertUploadHomeworkFileError(int networkError, int errorNo, const QString &text)
{
    return text.isEmpty() ? convertGeneralError(networkError, errorNo) : text;
}

QString WebProxyError::convertEditTextOnlineError(int networkError, int errorNo)
{
    // Any network error has a text, so the result is empty only when the exchange succeeded and
    // the service's code is not in the table, as with 403.
    const bool isKnown = networkError != 0 || serviceTextId(errorNo);
    return isKnown ? convertGeneralError(networkError, errorNo) : QString();
}

QString WebProxyError::convertGetPicQcodeError(int networkError, int errorNo)
{
    return convertGeneralError(networkError, errorNo);
}

QString WebProxyError::convertUploadExamFileError(int networkError, int errorNo)
{
    return convertGeneralError(networkError, errorNo);
}

QString WebProxyError::networkErrorToString(int code, const QString &fallback)
{
    switch (code) {
    case CannotSaveFile:
        return qtTrId("ID_Download_CannotSave");
    case QNetworkReply::TimeoutError:
    case QNetworkReply::ContentNotFoundError:
    case QNetworkReply::ContentGoneError:
        return qtTrId(networkTextId(code));
    default:
        // CannotReadFile comes here as well: its own text shows only when there is no fallback.
        return fallback.isEmpty() ? qtTrId(networkTextId(code)) : fallback;
    }
}
