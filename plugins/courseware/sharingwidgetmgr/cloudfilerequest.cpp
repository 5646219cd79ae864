/*
 * Carries what a client needs to open a cloud file between two shapes: a flat record of plain
 * values and the FileKey that windows are made from. fromListEntry has listedFile read the JSON
 * entry and copies the result out; toKey packs the record into a new key with parameters of its
 * own. The class and the parent widget are unknown to the record, so toKey takes them as
 * arguments.
 */
#include "cloudfilerequest.h"

#include "common/listedfile.h"

#include <QFileInfo>

CloudFileRequest CloudFileRequest::fromListEntry(const QJsonObject &entry, quint64 localUid)
{
    const FileKey file = listedFile(entry, localUid);
    // The reference lives as long as file holds the parameters, so file must stay in scope until
    // the last field is copied.
    const FilePreviewParamPod &params = *file.previewParams;
    CloudFileRequest request;
    request.userFileId = file.userFileId;
    request.ownerUid = file.ownerUid;
    // Both names start out equal but serve different ends: hasSuffix looks at fileName, while
    // toKey hands on keyFileName.
    request.fileName = request.keyFileName = file.fileName;
    request.allowOperate = file.allowOperate;
    request.fileSource = file.sourceKind;
    request.createEppt = file.createEppt;
    request.fileId = file.sourceId;
    request.fileSize = file.fileSize;
    request.addRecent = params.addRecent;
    request.referenceType = params.referenceSourceKind;
    request.folderId = params.folderId;
    request.startFolderId = params.startFolderId;
    request.schoolUid = params.sid;
    request.type = params.type;
    request.epptVersion = params.epptVersion;
    request.orgDiskId = params.organizationDiskId;
    request.auth = params.orgFileAuth;
    request.from = params.from;
    return request;
}

FileKey CloudFileRequest::toKey(quint64 classroomId, QWidget *parent) const
{
    FileKey key;
    // A file from this source goes by its source id: with userFileId 7 and fileId 42 the key gets
    // 42 in both userFileId and sourceId. With other sources it keeps 7 and 42 apart.
    key.userFileId = fileSource == FileKey::MavoDesk ? fileId : userFileId;
    key.ownerUid = ownerUid;
    key.fileOwnerUid = ownerUid;
    key.allowOperate = allowOperate != 0;
    key.sourceKind = fileSource;
    key.parentWidget = parent;
    key.createEppt = createEppt;
    key.sourceId = fileId;
    key.fileSize = fileSize;
    key.fileName = keyFileName;
    key.isExpansionScreen = isForExtendedScreen();
    // A fresh object for each key, so changing one key's parameters leaves other keys alone. It
    // must exist before the lines below write through it.
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->epptVersion = epptVersion;
    key.previewParams->addRecent = addRecent;
    key.previewParams->referenceSourceKind = referenceType;
    key.previewParams->classroomId = classroomId;
    key.previewParams->folderId = folderId;
    key.previewParams->startFolderId = startFolderId;
    key.previewParams->sid = schoolUid;
    key.previewParams->type = type;
    key.previewParams->organizationDiskId = orgDiskId;
    key.previewParams->orgFileAuth = auth;
    key.previewParams->from = from;
    return key;
}

bool CloudFileRequest::hasSuffix(const char *suffix) const
{
    // Takes what follows the last dot, and minds case: "a.tar.gz" has the suffix "gz", and
    // "Notes.PDF" does not match "pdf".
    return QFileInfo(fileName).suffix() == QLatin1String(suffix);
}
