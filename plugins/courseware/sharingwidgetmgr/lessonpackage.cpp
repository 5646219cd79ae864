#include "lessonpackage.h"

#include "common/statusbytes.h"
#include "statushead.h"

QByteArray LessonPackage::withOpener(const QByteArray &status, quint64 openerUid)
{
    const int offset = openerOffset(status);
    if (offset < 0)
        return {};
    return QByteArray(status).replace(offset, sizeof openerUid, StatusWriter().uint64(openerUid).data());
}
