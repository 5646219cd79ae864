#pragma once

#include <QJsonArray>
#include <QJsonObject>
#include <QSharedPointer>
#include <QString>

#include <functional>

class ResponsePod;

// Readers of the cloud's replies. Each calls its handler once, before it returns. errorNo 1 is success; an
// error's text is empty unless the service gave one.
namespace KvoHttpResponseParser {

using Response = QSharedPointer<ResponsePod>;

// path: the prefix of all converted outputs; detail: the file's record as JSON text; foul: it failed
// moderation, and replaceUrl is shown in its place.
using FileDetailHandler = std::function<void(quint64 fileOwner, const QString &path, const QString &detail,
    int networkError, int errorNo, const QString &errorString, bool foul, const QString &replaceUrl)>;
void parseRequestSharedFileDetail(const Response &response, const FileDetailHandler &handler);
void parseTransFileDetail(const Response &response, const FileDetailHandler &handler);
void parseTransFileDetailWithoutLogin(const Response &response, const FileDetailHandler &handler);

// path: without the server.
using DownloadUrlHandler
    = std::function<void(const QString &path, int networkError, int errorNo, const QString &errorString)>;
void parseRequestDownloadSharedFileUrl(const Response &response, const DownloadUrlHandler &handler);
void parseRequestDownloadSoureceFile(const Response &response, const DownloadUrlHandler &handler);

// data: the permission as JSON text.
void parseOnlineDocPermission(
    const Response &response, const std::function<void(int errNo, const QString &data)> &handler);

// The ids and the path of a new document.
void parseOnlineDocCreate(const Response &response,
    const std::function<void(quint64 userFileId, quint64 fileId, const QString &fileKey,
        const QString &filePath, int networkError, int errorNo, const QString &errorString)> &handler);

// For every reply whose data is an object.
using DataObjectHandler
    = std::function<void(const QJsonObject &data, int networkError, int errorNo, const QString &errorString)>;
void commonParseDataObjectAndErrors(const Response &response, const DataObjectHandler &handler, bool = false);

// For every reply whose data is a list.
using DataArrayHandler
    = std::function<void(const QJsonArray &data, int networkError, int errorNo, const QString &errorString)>;
void commonParseJsonArrayAndErrors(const Response &response, const DataArrayHandler &handler, bool = false);

// state: 2 converted, 3 failed; 0 when the reply doesn't tell.
void parseRequestFilesTransitionState(
    const Response &response, const std::function<void(quint64 fileId, int state)> &handler);

// markId: that of the new bookmark.
void pareseAddPrivateBookMarks(const Response &response,
    const std::function<void(int markId, int networkError, int errorNo, const QString &errorString)>
        &handler);
void pareseDeletePrivateBookMarks(const Response &response,
    const std::function<void(int networkError, int errorNo, const QString &errorString)> &handler);

void parseRequstLurlTransToSurl(const Response &response,
    const std::function<void(
        const QString &shortUrl, int networkError, int errorNo, const QString &errorString)> &handler);

} // namespace KvoHttpResponseParser
