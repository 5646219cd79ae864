#pragma once

#include <QString>

// What the user reads when a request to the cloud has failed. networkError is a QNetworkReply::NetworkError,
// errorNo the service's result code; never empty unless it says so.
namespace WebProxyError {

QString convertGeneralError(int networkError, int errorNo);

bool isPassing(int errorNo); // the service may take the same a little later
bool isMissing(int errorNo); // the service has no such file any more
bool isOthers(int errorNo); // the file is another user's, and only he may replace it
bool isOutdated(int errorNo); // it has another content by now than what was to be replaced

// Keep a text that is there already.
QString convertGetSharedFilesError(int networkError, int errorNo, const QString &text);
QString convertGetTransFilesError(int networkError, int errorNo, const QString &text);
QString convertUploadHomeworkFileError(int networkError, int errorNo, const QString &text);

// Empty for what it has no text for.
QString convertEditTextOnlineError(int networkError, int errorNo);

QString convertGetPicQcodeError(int networkError, int errorNo);
QString convertUploadExamFileError(int networkError, int errorNo);

// For a download that has failed. The fallback is for errors that have no text of their own.
QString networkErrorToString(int code, const QString &fallback);

} // namespace WebProxyError
