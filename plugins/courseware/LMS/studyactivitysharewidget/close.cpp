#include "studyactivitysharewidget.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "LMS/studyactivitywidget.h"

#include <KvoHomework/activitypod.h>
#include <KvoUtils/kvoutils.h>
#include <LinkEngine/model.h>

QString StudyActivityShareWidget::whyNotClose() const
{
    const QPointer<Model> model = Model::getInstance();
    const bool leads = (m_isOwner && isMyOpen()) // else a teacher has taken it over from the student
        || (model && (model->isTeacherLike(0) || model->isGroupLeader(0)));
    const bool mayClose = leads || (model && !model->isOnline(sharer().first));
    if (!mayClose)
        return trId(m_isOwner ? "ID_LMS_TakenOver" : "ID_ExamResourceShare_OnlyTeacherOrOwnerCanClose");
    if (m_isHomework || m_activity.status != WebCommon::Testing)
        return QString();
    switch (m_activity.type) {
    case WebCommon::ExamActivity:
        return trId("ID_InRoom_LMS_PleaseCloseExamFirst");
    case WebCommon::AnswerSheetActivity:
        return trId("ID_InRoom_LMS_PleaseCloseAnswerSheetFirst");
    default:
        return trId("ID_ExamShare_EndTestBeforeClosing");
    }
}

bool StudyActivityShareWidget::hasPageForEach() const
{
    return m_activity.status == WebCommon::Answering || m_activity.status == WebCommon::Testing;
}

bool StudyActivityShareWidget::mustStay()
{
    makeCloseTriggeredRetValue(false);
    if (!m_authority || (page() && page()->isRecordBarShowing()))
        return true;
    const QString reason = whyNotClose();
    if (!reason.isEmpty()) {
        ThemeMessageBox<0>::warning(this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning), reason);
        return true;
    }
    return m_isOwner && (asksToCloseHomeworkImages() || asksToCloseOwnExamImages());
}

void StudyActivityShareWidget::onControlLMS(bool open)
{
    if (!open)
        onCloseTriggered();
}

// The page asks for it, and knows why.
void StudyActivityShareWidget::forceCloseHomeworkAndImageWidget()
{
    closeForClass(Decided);
}
