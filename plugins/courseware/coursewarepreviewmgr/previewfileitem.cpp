#include "previewfileitem.h"

#include "common/filetypes.h"
#include "common/listedfile.h"

#include <KvoCoreEngine/coreengine.h>

bool PreviewFileItem::isImageFile() const
{
    return FileTypes::isPicture(request.fileName);
}

PreviewFileItem PreviewFileItem::fromCloud(const QJsonObject &entry)
{
    const FileKey key = listedFile(entry, KvoEngine::CoreEngine::instance()->userId());
    return {key, PreviewRequest(key.fileName)};
}
