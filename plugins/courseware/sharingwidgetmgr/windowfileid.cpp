#include "windowfileid.h"

#include <KvoUtils/bizutils.h>

namespace {

// Files of others keep their owner; all else counts as the local member's.
bool belongsToItsOwner(const FileKey &key)
{
    switch (key.sourceKind) {
    case FileKey::AuthorisedResource:
    case 3:
    case 9:
        return true;
    default:
        return key.comesFrom(FileKey::OrganisationDisk);
    }
}

} // namespace

QString windowFileId(const FileKey &key, quint64 localUid, const WindowIdForm &form)
{
    const quint64 owner = belongsToItsOwner(key) ? key.fileOwnerUid : localUid;
    QString id = QStringLiteral("%1-%2").arg(key.userFileId).arg(owner);
    if (form.homework)
        id += QStringLiteral("-homework");
    else if (form.dragged)
        id += QStringLiteral("-drag");
    return form.notShared ? BizUtils::formatNotShareOverMoleFileId(id) : id;
}
