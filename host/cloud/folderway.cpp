/*
 * Searches the tree of disks and folders that the service lists for one folder. wayTo() goes down
 * depth first; the route answers with the whole way that it finds, while folderWith() needs just
 * its last step and whether the disk belongs to a school.
 */
#include "folderway.h"

#include "cloudroute.h"
#include "coursewarefolder.h"

#include <KvoBase/cloudapi.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

constexpr int NoSuchFolder = 100;

quint64 numberOf(const QJsonObject &entry, const char *key)
{
    // By way of QVariant an id counts whether it is written as a number or as a string. A missing
    // one gives 0.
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
        // Each level puts itself in front on the way back up, so the way runs from the disk down:
        // folder 9 in folder 5 on disk 1 gives 1, 5, 9.
        way.prepend(step);
        return way;
    }
    return {};
}

QJsonArray disksIn(const CloudAnswer &answer)
{
    return QJsonDocument::fromJson(answer.body).object().value(QLatin1String("data")).toArray();
}

const CloudRoute wayToFolder({CloudApi::Breadcrumb, CloudApi::OrganisationBreadcrumb},
    [](const CoursewareFolder &files, const CloudRequest &request) {
        const quint64 folderId = request.fields.value(QStringLiteral("folderId")).toULongLong();
        const quint64 schoolId = request.fields.value(QStringLiteral("sid")).toULongLong();
        for (const QJsonValue &value : disksIn(files.serviceAnswer(CloudApi::Folders))) {
            const QJsonObject disk = value.toObject();
            // A disk without "sid" has 0 here, and so has a request without one: these two match.
            const QJsonArray way = numberOf(disk, "sid") == schoolId ? wayTo(folderId, disk) : QJsonArray();
            if (!way.isEmpty())
                return CloudAnswer::success(way);
        }
        return CloudAnswer::failure(NoSuchFolder);
    });

} // namespace

ChosenFolder folderWith(quint64 folderId, const CloudAnswer &disks)
{
    for (const QJsonValue &disk : disksIn(disks)) {
        // 0 stands for no folder. Searching for it would hit the first entry that has no
        // "folderId", since that reads as 0, too.
        const QJsonArray way = folderId == 0 ? QJsonArray() : wayTo(folderId, disk.toObject());
        if (!way.isEmpty())
            return {
                way.last()[QLatin1String("folderName")].toString(), numberOf(disk.toObject(), "sid") != 0};
    }
    return {};
}
