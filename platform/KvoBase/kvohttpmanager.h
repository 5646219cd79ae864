#pragma once

#include "commonpostparampod.h"
#include "contentversion.h"

#include <QMap>
#include <QSharedPointer>
#include <QVariant>

#include <functional>

class ResponsePod;

// The client's requests to the cloud service. They may be sent from any thread. Each is answered once, on the
// GUI thread and never inside the call, also when nothing was reached; without a guard always, with one only
// while it lives. Paths and fields stand in cloudapi.h.
namespace KvoHttpManager {

using Callback = std::function<void(QSharedPointer<ResponsePod>)>;
using Progress = std::function<void(quint64 sent, quint64 total)>;
using Guard = QSharedPointer<CommonPostParamPod>;

// A form for any path of the service, with or without a leading slash.
void noSetHeaderCommonPost(const QMap<QString, QVariant> &params, const Callback &callback,
    const QString &path, const Guard &guard, const Progress &progress);

// The detail of a file that its owner has shared.
void requestSharedFileDetail(
    quint64 userFileId, quint64 ownerUid, int, const Callback &callback, const Guard &guard);
void requestSharedFileDetailWithoutLogin(
    quint64 userFileId, quint64 ownerUid, int, const Callback &callback, const Guard &guard);

// The detail of a file of the user's cloud disk.
void requestTransFileDetail(quint64 userFileId, quint64 ownerUid, bool isClassFile, quint64 courseId,
    int sourceKind, bool classroom, quint64 classroomId, const Callback &callback, const Guard &guard);
void requestTransFileDetailWithoutLogin(quint64 userFileId, quint64 ownerUid, bool isClassFile,
    quint64 courseId, int sourceKind, bool classroom, quint64 classroomId, const Callback &callback,
    const Guard &guard);

// For a page that a phone opens by QR code. tag: what it is for.
enum QrCodeTag {
    PicturesTag = 1, // the phone picks pictures
    RequestQRCodeTag = 2, // it types an address for a shared browser
};
void requestGetQRCode(
    int tag, const QString &parameters, const QString &, const Callback &callback, const Guard &guard);
void requstLurlTransToSurl(const QString &longUrl, const Callback &callback, const Guard &guard);

void requestOnlineDocPermission(const QString &fileKey, const Callback &callback, const Guard &guard);

// Where a file itself can be fetched.
void requestDownloadSharedFileUrl(
    quint64 userFileId, quint64 ownerUid, const Callback &callback, const Guard &guard);
void requestDownloadSoureceFile(quint64 userFileId, quint64 ownerUid, quint64, bool isClassFile,
    quint64 courseId, quint64, const Callback &callback, const Guard &guard);

// How far the service has converted a file.
void requestFilesTransitionState(quint64 userFileId, const Callback &callback, const Guard &guard);

// The way to a folder of the user's disk, or of a school's.
void requestBreadcrumb(quint64 folderId, const Callback &callback, const Guard &guard);
void requestOrgBreadcrumb(quint64 folderId, quint64 sid, const Callback &callback, const Guard &guard);

// Puts a file on the user's list of recently opened ones.
void requestAddRecntOpen(bool shared, quint64 userFileId, int sourceKind, int referenceType, bool isClassFile,
    int startFolderId, int sid, int type, const Callback &callback, const Guard &guard, quint64 auth);

// Sends a file, with its fields in the address, to any path of the service. It may be replaced or removed
// once the call has returned: no window waits until it is read. One that can't be read is answered like any
// failure, with ResponsePod::CannotReadFile.
// With an id, cancelUpload() ends it, if another thread has sent it. base: the versions that it may replace;
// none: any. What arrives is the next base. requestId: see WebAccess::setId().
void uploadFile(const QString &localPath, QMap<QString, QVariant> fields, const QString &path,
    const Callback &callback, const Progress &progress, const Guard &guard, const QString &id = {},
    const BaseVersions &base = {}, const QString &requestId = {});
void cancelUpload(const QString &id); // on the GUI thread
// fileName: empty for the name of the file. purpose: which of the client's tools sends it.
void uploadFileToNas(const QString &localPath, const QString &fileName, const Callback &callback,
    const Progress &progress, bool, const QString &purpose, const Guard &guard);
void requestUploadExamFileData(const QString &localPath, const Callback &callback, const Progress &progress,
    bool, const QString &purpose, const Guard &guard);

// Scheme and host for requests to the learning management system, without a slash at the end.
QString getDynamicCdn();

// Takes the cloud's switches over into the settings. For after the sign-in.
void refreshBackgroundConfig();

} // namespace KvoHttpManager
