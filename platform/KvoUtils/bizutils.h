#pragma once

#include <QSize>
#include <QString>

// Rules of this client's product.
namespace BizUtils {

// The id of a window's twin that is not shared with the other members.
QString formatNotShareOverMoleFileId(const QString &fileId);

// In a classroom 1280 wide.
QSize getInRoomLMSWindowInitialSize();
QSize getInRoomLMSWindowMinimalSize();
QSize getInRoomCloudDiskShiTiShiJuanInitialSize();

} // namespace BizUtils
