/*
 * Derives a twin's id by a suffix, so "abc" becomes "abc-PC", and supplies fixed window sizes in
 * pixels.
 */
#include "bizutils.h"

QString BizUtils::formatNotShareOverMoleFileId(const QString &fileId)
{
    return fileId + QStringLiteral("-PC");
}

QSize BizUtils::getInRoomLMSWindowInitialSize()
{
    return {800, 450};
}

QSize BizUtils::getInRoomLMSWindowMinimalSize()
{
    return {600, 340};
}

QSize BizUtils::getInRoomCloudDiskShiTiShiJuanInitialSize()
{
    return {800, 450};
}
