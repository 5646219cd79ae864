// The editors for exam and homework pictures.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::openExamImageEditor(QString, bool, QWidget *)
{
    notBuilt("openExamImageEditor");
}

void SharingWidgetMgr::onOpenExamImageEditorOld(QString, bool)
{
    notBuilt("onOpenExamImageEditorOld");
}

void SharingWidgetMgr::onOpenExamImageEditor(QSharedPointer<ExamImageEditorPod>)
{
    notBuilt("onOpenExamImageEditor");
}

void SharingWidgetMgr::onOpenExamImageEditorStudyActivity(QSharedPointer<ExamImageEditorPod>)
{
    notBuilt("onOpenExamImageEditorStudyActivity");
}

void SharingWidgetMgr::commonOpenExamImageEditor(QSharedPointer<ExamImageEditorPod>, bool)
{
    notBuilt("commonOpenExamImageEditor");
}

void SharingWidgetMgr::createImageEditorWidgetAsTool(
    QJsonArray, int, bool, bool, QString, QSharedPointer<OpaqueCommonPod>)
{
    notBuilt("createImageEditorWidgetAsTool");
}

void SharingWidgetMgr::createHomeworkImageEditorWidgetAsTool(
    QJsonArray, int, bool, bool, QSharedPointer<OpaqueCommonPod>)
{
    notBuilt("createHomeworkImageEditorWidgetAsTool");
}

void SharingWidgetMgr::createStudyActivityImageEditorWidgetAsTool(
    QJsonArray, int, bool, bool, QSharedPointer<OpaqueCommonPod>)
{
    notBuilt("createStudyActivityImageEditorWidgetAsTool");
}

void SharingWidgetMgr::createHomeworkImageEditorWidgetAsToolOld(QJsonArray, int, bool, bool)
{
    notBuilt("createHomeworkImageEditorWidgetAsToolOld");
}
