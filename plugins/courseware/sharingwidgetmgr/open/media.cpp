// Sound and video.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::createVideoWidget(
    FileKey fileKey, QString, QString, QString, QSize, QString, QString, bool, M3u8Info)
{
    notBuilt("createVideoWidget", fileKey);
}

void SharingWidgetMgr::createAudioWidget(
    FileKey fileKey, QString, QString, QString, QString, QSharedPointer<OpaqueCommonPod>)
{
    notBuilt("createAudioWidget", fileKey);
}
