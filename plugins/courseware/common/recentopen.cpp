#include "recentopen.h"

#include <KvoBase/commonpostparampod.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>
#include <KvoCoreEngine/imsignalobject.h>

#include <QDebug>

bool belongsToRecentlyOpened(const FileKey &key)
{
    if (key.kind == FileKey::SharedFile)
        return true;
    if (key.kind != FileKey::CloudFile)
        return false;
    if (key.sourceKind == FileKey::AuthorisedResource)
        return key.previewParams && key.previewParams->addRecent != 0;
    return key.sourceKind == FileKey::OwnDisk || key.sourceKind == FileKey::Reference
        || key.sourceKind == FileKey::OrganisationDisk;
}

void reportRecentOpen(
    const FileKey &key, quint64 permissions, QObject *guard, const std::function<void()> &then)
{
    const FilePreviewParamPod params = key.previewParams ? *key.previewParams : FilePreviewParamPod();
    const quint64 userFileId = key.userFileId;
    const auto onReply = [userFileId, then](const QSharedPointer<ResponsePod> &response) {
        if (response->isOk() && response->pareseErrorNo() == 1)
            qInfo() << "/api/user/addRecentOpen : sucess referenceID" << userFileId;
        else
            qInfo() << "/api/user/addRecentOpen : error" << response->pareseErrorNo() << "referenceID"
                    << userFileId << response->text();
        emit ImSignalObject::instance()->signalRefreshCloudDisk();
        if (then)
            then();
    };
    KvoHttpManager::requestAddRecntOpen(key.kind == FileKey::SharedFile, userFileId, key.sourceKind,
        params.referenceSourceKind, key.isClassFile, params.startFolderId, params.sid, params.type, onReply,
        guard ? QSharedPointer<CommonPostParamPod>::create(0, guard) : nullptr, permissions);
}
