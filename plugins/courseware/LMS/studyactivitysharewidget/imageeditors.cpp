// The editors to which the page gives its pictures.

#include "studyactivitysharewidget.h"

#include "common/windowids.h"
#include "ExamImageEditor/examimageeditorwidget.h"
#include "HomeworkImageEditor/homeworkimageeditorwidget.h"
#include "LMS/examimages.h"
#include "LMS/studyactivitysharesender.h"
#include "LMS/studyactivitywidget.h"

#include <KvoUtils/bizutils.h>

void StudyActivityShareWidget::enableMasKShow(bool enable, QSharedPointer<OpaqueCommonPod> pod)
{
    // Kept for asksToCloseHomeworkImages(), which finds in it the window that covers the page.
    if (enable)
        m_maskPod = pod;
    // Showing the mask needs a page to cover, but hiding it works without one, so a mask can still
    // be removed after the page has gone.
    if (m_sender && (page() || !enable))
        m_sender->setMaskVisible(enable);
}

// One that only shows pictures leaves the page free.
bool StudyActivityShareWidget::isHeldByEditor() const
{
    const auto *editor = qobject_cast<HomeworkImageEditorWidget *>(ExamImages::openedBy(
        fileId(), m_widgetMgr, {WindowIds::HomeworkImage, WindowIds::StudyActivityImage}));
    return editor && editor->holdsPage();
}

QString StudyActivityShareWidget::imageEditorId() const
{
    return m_isHomework ? WindowIds::HomeworkImage : WindowIds::StudyActivityImage;
}

StudyActivityWidget *StudyActivityShareWidget::pageOfEditors() const
{
    // The current page comes first. Without one, the page that gave way still takes what its
    // editors deliver; once that is deleted too, the QPointer is null and both refresh methods
    // return false.
    return page() ? page() : m_retired.data();
}

bool StudyActivityShareWidget::refreshImageArray(QJsonObject report, QSharedPointer<OpaqueCommonPod> pod)
{
    return pageOfEditors() && pageOfEditors()->commitExamEditImgs(report, pod);
}

bool StudyActivityShareWidget::refreshHomeworkImageArray(
    QJsonArray images, QSharedPointer<OpaqueCommonPod> context)
{
    return pageOfEditors() && pageOfEditors()->refreshImageArray(images, context);
}

bool StudyActivityShareWidget::asksToCloseHomeworkImages()
{
    // The cast gives null both for a missing window and for one of another type.
    const auto find = [this](const QString &fileId) {
        return qobject_cast<HomeworkImageEditorWidget *>(m_widgetMgr->getSharingWidget(fileId));
    };
    auto *shared = find(imageEditorId());
    // A shared editor counts only if it can be edited. Otherwise the one under the id for windows
    // that are not shared is looked up, so a shared editor that merely shows pictures does not
    // hold the window by itself.
    auto *editor = shared && shared->isEnableEdit()
        ? shared
        : find(BizUtils::formatNotShareOverMoleFileId(imageEditorId()));
    if (editor) {
        editor->noticeCloseImageFirst();
        return true;
    }
    // With no editor found, the window that covers the page may still object. It is held by a
    // QPointer, so one that was deleted meanwhile reads as null and holds nothing.
    const auto cover = m_maskPod ? m_maskPod->first().value<QPointer<SharingWidget>>() : nullptr;
    if (cover)
        cover->closeNoticeWhileMaskedByOther({});
    return cover;
}

bool StudyActivityShareWidget::isNoticeExamImageEditor(bool isFromBuffer)
{
    return ExamImages::notice(m_widgetMgr,
        {WindowIds::StudyActivityExamImage, WindowIds::OwnStudyActivityExamImage,
            WindowIds::SingleStudyActivityExamImage},
        isFromBuffer);
}

ExamImageEditorWidget *StudyActivityShareWidget::ownExamImages() const
{
    return qobject_cast<ExamImageEditorWidget *>(ExamImages::openedBy(fileId(), m_widgetMgr,
        {WindowIds::StudyActivityExamImage, WindowIds::OwnStudyActivityExamImage, WindowIds::ExamImage,
            WindowIds::OwnExamImage}));
}

// Pictures of an exam whose page has closed could not be handed back.
bool StudyActivityShareWidget::asksToCloseOwnExamImages()
{
    ExamImageEditorWidget *editor = ownExamImages();
    if (editor)
        editor->showCloseImageFirstNotice(false);
    // The pointer turns into true if there was an editor to close first.
    return editor;
}
