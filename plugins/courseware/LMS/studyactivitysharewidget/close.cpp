/*
 * Decides whether the window may close and tells the user what stands in the way. mustStay() goes
 * through the obstacles one after another and stops at the first: the base class or a record bar,
 * a running test, then open picture editors. A close command from outside takes the usual way
 * through onCloseTriggered(), while one from the page goes straight to closeForClass().
 */
#include "studyactivitysharewidget.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "LMS/studyactivitywidget.h"

#include <KvoHomework/activitypod.h>
#include <KvoUtils/kvoutils.h>
#include <LinkEngine/model.h>

namespace {

void warn(QWidget *window, const QString &text)
{
    ThemeMessageBox<0>::warning(window, KvoUtils::getMessageBoxTitle(QMessageBox::Warning), text);
}

} // namespace

// Whoever explains it is named as the opener meanwhile.
bool StudyActivityShareWidget::isLeader() const
{
    const QPointer<Model> model = Model::getInstance();
    return isMine() || (model && model->isGroupLeader(0));
}

void StudyActivityShareWidget::tellWhyItStays()
{
    warn(this, trId(m_isOwner ? "ID_LMS_TakenOver" : "ID_ExamResourceShare_OnlyTeacherOrOwnerCanClose"));
}

// What the user reads. Empty: no test goes on there, or nobody is left who could end it.
QString StudyActivityShareWidget::whatToEndFirst() const
{
    const QPointer<Model> model = Model::getInstance();
    // A test holds back neither a homework window nor one in a class that is not being taught.
    // Without a model the answer is empty too.
    if (m_isHomework || m_activity.status != WebCommon::Testing || !model || !model->isTaught())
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

QString StudyActivityShareWidget::lossOfOthers() const
{
    return hasPageForEach() ? trId("ID_Close_Answers").arg(getDockItemName()) : QString();
}

bool StudyActivityShareWidget::mustStay()
{
    makeCloseTriggeredRetValue(false);
    if (SharingWidget::mustStay() || (page() && page()->isRecordBarShowing()))
        return true;
    const QString reason = whatToEndFirst();
    if (!reason.isEmpty()) {
        warn(this, reason);
        return true;
    }
    // Only the device that opened the activity is held by editors. The exam pictures are looked at
    // only if no homework editor objected, so one attempt brings at most one of these notices.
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
    closeForClass(mayPutAway() ? Decided : Asked);
}
