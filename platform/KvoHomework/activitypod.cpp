/*
 * Fills the constant fields of an activity report once, at construction, and renders them for the
 * log.
 */
#include "activitypod.h"

namespace WebCommon {

ActivityPod::ActivityPod(quint64 activityId, EnLMSActivityFrom type, EnLMSExamStatus status,
    const QString &passThrough, quint64 explainerId, EnActivityEndStatus endStatus)
    : activityId(activityId)
    , type(type)
    , status(status)
    , passThrough(passThrough)
    , explainerId(explainerId)
    , endStatus(endStatus)
{ }

QString ActivityPod::toString() const
{
    // The enums appear as numbers, so an activity being explained reads "status 4". passThrough is
    // left out of the text.
    return QStringLiteral("activity %1, type %2, status %3, explainer %4, end status %5")
        .arg(activityId)
        .arg(type)
        .arg(status)
        .arg(explainerId)
        .arg(endStatus);
}

} // namespace WebCommon
