#include "bizutils.h"

QString BizUtils::formatNotShareOverMoleFileId(const QString &fileId)
{
    return fileId + QStringLiteral("-PC");
}
