// Pages of the learning management system: study activities and their parts, homework, exams.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::openHomeworkShare(QString, bool, QSharedPointer<OpaqueCommonPod>)
{
    notBuilt("openHomeworkShare");
}

void SharingWidgetMgr::openStudyActivityShare(QString, QSharedPointer<OpaqueCommonPod>)
{
    notBuilt("openStudyActivityShare");
}

void SharingWidgetMgr::updateLMS(QString)
{
    notBuilt("updateLMS");
}

void SharingWidgetMgr::openExamShare(ExamShreMode, QString)
{
    notBuilt("openExamShare");
}

void SharingWidgetMgr::createHomeworkShareWidgetAsTool(QString, QSharedPointer<OpaqueCommonPod>)
{
    notBuilt("createHomeworkShareWidgetAsTool");
}

void SharingWidgetMgr::createStudyActivityShareWidgetAsTool(QString, QSharedPointer<OpaqueCommonPod>)
{
    notBuilt("createStudyActivityShareWidgetAsTool");
}

void SharingWidgetMgr::createExamShareWidgetAsTool(ExamShreMode, QString)
{
    notBuilt("createExamShareWidgetAsTool");
}

void SharingWidgetMgr::openSubStudyActivityShareWidget(QString, QString, QJsonObject)
{
    notBuilt("openSubStudyActivityShareWidget");
}
