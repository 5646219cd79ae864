#include "cloudfilerequest.h"

#include "common/listedfile.h"

#include <QFileInfo>

CloudFileRequest CloudFileRequest::fromListEntry(const QJsonObject &entry, quint64 localUid)
{
    const FileKey file = listedFile(entry, localUid);
    const FilePreviewParamPod &params = *file.previewParams;
    return {file.userFileId, file.ownerUid, file.fileName, file.allowOperate, file.sourceKind,
        file.createEppt, file.sourceId, file.fileSize, file.fileName, params.addRecent, params.referenceType,
        params.folderId, params.startFolderId, params.sid, params.type, 0, params.epptVersion,
        params.organizationDiskId, params.orgAuthInfo, params.from};
}

FileKey CloudFileRequest::toKey(quint64 classroomId, QWidget *parent) const
{
    FileKey key;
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
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create(false, false, nullptr, epptVersion,
        addRecent, referenceType, classroomId, folderId, QString(), startFolderId, schoolUid, type, false,
        false, orgDiskId, auth, from);
    return key;
}

bool CloudFileRequest::hasSuffix(const char *suffix) const
{
    return QFileInfo(fileName).suffix() == QLatin1String(suffix);
}
