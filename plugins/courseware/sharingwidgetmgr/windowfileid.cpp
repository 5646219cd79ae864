#include "windowfileid.h"

#include <KvoUtils/bizutils.h>

namespace {

// Files of others keep their owner, those of a lesson package who has prepared them: two members may open one
// at the same moment. All else counts as the local member's.
quint64 ownerOf(const FileKey &key, quint64 localUid)
{
    switch (key.sourceKind) {
    case FileKey::AuthorisedResource:
    case 3:
    case 9:
        return key.fileOwnerUid;
    case FileKey::LessonPackage:
        return key.ownerUid;
    default:
        return key.comesFrom(FileKey::OrganisationDisk) ? key.fileOwnerUid : localUid;
    }
}

} // namespace

QString windowFileId(const FileKey &key, quint64 localUid, const WindowIdForm &form)
{
    QString id = QStringLiteral("%1-%2").arg(key.userFileId).arg(ownerOf(key, localUid));
    if (form.homework)
        id += QStringLiteral("-homework");
    else if (form.dragged)
        id += QStringLiteral("-drag");
    return form.notShared ? BizUtils::formatNotShareOverMoleFileId(id) : id;
}
