/*
 * Decides which page a member sees, by who shares it first and by the status after that.
 */
#include "activityview.h"

#include <KvoHomework/activitypod.h>

ActivityView activityView(int status, ActivityClient sharer, ActivityClient me, bool isTeacherLike)
{
    // User and client id must both match, so the sharer's second device is judged by status.
    if (me == sharer)
        return ActivityView::SharedPage;
    switch (status) {
    case WebCommon::Overview:
    case WebCommon::Explaining:
        return ActivityView::Picture;
    case WebCommon::Reviewing:
        return isTeacherLike ? ActivityView::OwnPage : ActivityView::Picture;
    default:
        return ActivityView::OwnPage;
    }
}
