#include "bizutils.h"

QString BizUtils::formatNotShareOverMoleFileId(const QString &fileId)
{
    return fileId + QStringLiteral("-PC");
}

QSize BizUtils::getInRoomLMSWindowInitialSize()
{
    return {960, 640};
}

QSize BizUtils::getInRoomLMSWindowMinimalSize()
{
    return {640, 427};
}

QSize BizUtils::getInRoomCloudDiskShiTiShiJuanInitialSize()
{
    return {800, 600};
}
