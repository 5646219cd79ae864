#include "previewfileitem.h"

#include "common/listedfile.h"

#include <KvoCoreEngine/coreengine.h>

#include <QStringList>

bool PreviewFileItem::isImageFile(const QString &fileName)
{
    static const QStringList suffixes{"png", "jpg", "jpeg", "jpe", "bmp"};
    return suffixes.contains(fileName.section(QLatin1Char('.'), -1), Qt::CaseInsensitive);
}

PreviewFileItem PreviewFileItem::fromCloud(const QJsonObject &entry)
{
    const FileKey key = listedFile(entry, KvoEngine::CoreEngine::instance()->userId());
    return {key, PreviewRequest(key.fileName)};
}
