#include "folderway.h"

#include <QJsonObject>

namespace {

quint64 numberOf(const QJsonObject &entry, const char *key)
{
    return entry.value(QLatin1String(key)).toVariant().toULongLong();
}

// From the entry itself on; empty when the folder isn't below it.
QJsonArray wayTo(quint64 folderId, const QJsonObject &entry)
{
    const QJsonObject step{{QStringLiteral("folderId"), entry.value(QLatin1String("folderId"))},
        {QStringLiteral("folderName"), entry.value(QLatin1String("name"))}};
    if (numberOf(entry, "folderId") == folderId)
        return {step};
    for (const QJsonValue &folder : entry.value(QLatin1String("folders")).toArray()) {
        QJsonArray way = wayTo(folderId, folder.toObject());
        if (way.isEmpty())
            continue;
        way.prepend(step);
        return way;
    }
    return {};
}

} // namespace

QJsonArray wayToFolder(const QJsonArray &disks, quint64 folderId, quint64 schoolId)
{
    for (const QJsonValue &value : disks) {
        const QJsonObject disk = value.toObject();
        const bool isPossible = folderId != 0 || numberOf(disk, "sid") == schoolId;
        const QJsonArray way = isPossible ? wayTo(folderId, disk) : QJsonArray();
        if (!way.isEmpty())
            return way;
    }
    return {};
}
