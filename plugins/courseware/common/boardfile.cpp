#include "boardfile.h"

#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/kvoutils.h>

bool mayEditBoard(const FileKey &key)
{
    if (!key.comesFrom(FileKey::OrganisationDisk))
        return key.allowOperate;
    const quint64 permissions = key.previewParams ? key.previewParams->orgFileAuth : 0;
    return KvoUtils::isHavePermission(permissions, KvoUtils::ShareAndSave)
        && KvoUtils::isHavePermission(permissions, KvoUtils::DownloadAndEdit);
}

QByteArray boardFileName(const QString &fileName)
{
    const int dot = fileName.lastIndexOf(QLatin1Char('.'));
    return (dot > 0 ? fileName.left(dot) : fileName).toUtf8();
}

bool setBoardFile(KvoPainterBase::KvoPainter *board, const FileKey &key, bool editable)
{
    KvoPainterBase::MoleFileInfo file{editable, key.sourceId, key.fileOwnerUid, boardFileName(key.fileName)};
    board->setMoleFileInfo(file, true);
    return file.editable;
}
