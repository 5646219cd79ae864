#include "boardfile.h"

#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/kvoutils.h>

bool mayEditBoard(const FileKey &key)
{
    if (!key.comesFrom(FileKey::OrganisationDisk))
        return key.allowOperate;
    const quint64 permissions = key.previewParams ? key.previewParams->orgAuthInfo : 0;
    return KvoUtils::isHavePermission(permissions, KvoUtils::ShareAndSave)
        && KvoUtils::isHavePermission(permissions, KvoUtils::DownloadAndEdit);
}

bool setBoardFile(KvoPainterBase::KvoPainter *board, const FileKey &key, bool editable)
{
    QByteArray name = key.fileName.toUtf8();
    const int dot = name.lastIndexOf('.');
    if (dot > 0)
        name.truncate(dot);

    KvoPainterBase::MoleFileInfo file{editable, key.sourceId, key.fileOwnerUid, name};
    board->setMoleFileInfo(file, true);
    return file.editable;
}
