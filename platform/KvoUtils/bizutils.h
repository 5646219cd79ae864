#pragma once

#include <QSize>
#include <QString>

// Conventions of the client's lessons.
namespace BizUtils {

// File id of the variant of a window that this member keeps to himself.
inline QString formatNotShareOverMoleFileId(const QString &fileId)
{
    return fileId + QStringLiteral("-PC");
}

// First content sizes, in units of a classroom 1280 wide.
inline QSize getInRoomLMSWindowInitialSize()
{
    return {740, 540};
}
inline QSize getInRoomLMSWindowMinimalSize()
{
    return {480, 320};
}
inline QSize getInRoomCloudDiskShiTiShiJuanInitialSize()
{
    return {740, 540};
}

} // namespace BizUtils
