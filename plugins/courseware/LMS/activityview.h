#pragma once

#include <QtGlobal>

#include <utility>

// Which page of a study activity a member of the class sees.
enum class ActivityView {
    Picture, // that of another member, or of another device of his own
    OwnPage,
    SharedPage, // his own, which the others may watch
};

using ActivityClient = std::pair<quint64, uchar>; // user id and client id

// status: a WebCommon::EnLMSExamStatus. sharer: who has opened the activity or explains it now.
ActivityView activityView(int status, ActivityClient sharer, ActivityClient me, bool isTeacherLike);
