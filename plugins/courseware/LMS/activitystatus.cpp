/*
 * Turns the state of an activity from one form into another: taken from a pod, written to and read
 * from bytes, and given to the pages as JSON. read() and write() have to keep the same fields in
 * the same order and widths, so a new field must go into both. The comparison covers all five
 * fields.
 */
#include "activitystatus.h"

#include "common/statusbytes.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoHomework/activitypod.h>

#include <QJsonArray>
#include <QJsonObject>

#include <tuple>

ActivityStatus ActivityStatus::of(const WebCommon::ActivityPod &pod)
{
    return {pod.activityId, pod.type, pod.status, pod.passThrough, pod.explainerId};
}

ActivityStatus ActivityStatus::read(StatusReader &reader)
{
    ActivityStatus status;
    status.id = reader.uint64();
    status.type = reader.int32();
    status.status = reader.int32();
    status.passThrough = reader.text();
    status.explainerId = reader.uint64();
    return status;
}

void ActivityStatus::write(StatusWriter &writer) const
{
    writer.uint64(id).int32(type).int32(status).text(passThrough).uint64(explainerId);
}

QString ActivityStatus::toJson() const
{
    // Keeps the lower 32 bits and widens them again, so the number can't turn negative: 4294967301
    // becomes 5.
    const QJsonObject activity{{QStringLiteral("activityId"), qint64(quint32(id))}, // all that the pages take
        {QStringLiteral("status"), status}, {QStringLiteral("activityType"), type},
        {QStringLiteral("passThrough"), passThrough}};
    return KvoBaseUtils::jsonObjectToString({{QStringLiteral("activitiesStatus"), QJsonArray{activity}}});
}

// Compares the fields as tuples of references, without copying. A field left out of the list would
// change unnoticed.
bool ActivityStatus::operator==(const ActivityStatus &other) const
{
    const auto values = [](const ActivityStatus &activity) {
        return std::tie(
            activity.id, activity.type, activity.status, activity.passThrough, activity.explainerId);
    };
    return values(*this) == values(other);
}
