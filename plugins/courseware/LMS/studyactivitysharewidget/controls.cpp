// Scale and reloading of the page, the editors for its pictures, and closing.

#include "studyactivitysharewidget.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/windowids.h"
#include "ExamImageEditor/examimageeditorwidget.h"
#include "HomeworkImageEditor/homeworkimageeditorwidget.h"
#include "LMS/examimages.h"
#include "LMS/studyactivitysharesender.h"
#include "LMS/studyactivitywidget.h"

#include <KvoHomework/activitypod.h>
#include <KvoUtils/bizutils.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>

#include <QToolButton>

// --- Scale

int StudyActivityShareWidget::shareScale(int percent)
{
    m_scaleFactor = quint16(percent);
    sendStatus();
    return percent;
}

int StudyActivityShareWidget::zoomIn()
{
    return page() ? shareScale(page()->zoomIn()) : m_scaleFactor;
}

int StudyActivityShareWidget::zoomOut()
{
    return page() ? shareScale(page()->zoomOut()) : m_scaleFactor;
}

int StudyActivityShareWidget::setScaleFactor(QSharedPointer<OpaqueCommonPod> pod)
{
    if (!page())
        return m_scaleFactor;
    const int percent = pod->first().toInt();
    page()->setScaleFactor(percent);
    return pod->second().toBool() ? percent : shareScale(percent);
}

void StudyActivityShareWidget::onClassroomSizeChanged()
{
    if (page())
        page()->setClassroomScale(m_widgetMgr->scaleRatio());
}

void StudyActivityShareWidget::updateControls()
{
    // He may explain on another device now: then there is nothing here to reload.
    setReloadVisible(page() && canMeUseWebPageReloadBtn());
    const bool mayScale = page() && canMeUseScaleWebPage();
    setScaleVisible(mayScale);
    if (!mayScale)
        return;
    setScaleFactor(QSharedPointer<OpaqueCommonPod>::create(m_scaleFactor, true));
    showScalePercent(m_scaleFactor);
}

// --- Reloading

void StudyActivityShareWidget::reloadBtnSlot()
{
    if (!m_sender || !page() || m_sender->isMaskVisible())
        return;
    restReloadButton();
    page()->webView()->webPage()->runJavaScript(
        KvoUtils::catchedJs(QStringLiteral("window.kvoClientAPI.callback('reloadPage')")));
    m_reloadTimer.start();
}

// --- Editors for the page's pictures

void StudyActivityShareWidget::enableMasKShow(bool enable, QSharedPointer<OpaqueCommonPod> pod)
{
    if (enable)
        m_maskPod = pod;
    if (m_sender && (m_isOwner || !enable))
        m_sender->setMaskVisible(enable);
}

QString StudyActivityShareWidget::imageEditorId() const
{
    return m_isHomework ? WindowIds::HomeworkImage : WindowIds::StudyActivityImage;
}

// Until the editor closes. It may not have opened at all.
void StudyActivityShareWidget::maskForEditor(
    bool isEnableEdit, const QSharedPointer<OpaqueCommonPod> &context)
{
    const bool isPrivate = context && context->second().toBool();
    const QString fileId
        = isPrivate ? BizUtils::formatNotShareOverMoleFileId(imageEditorId()) : imageEditorId();
    if (m_sender)
        m_sender->setMaskVisible((isEnableEdit || isPrivate) && m_widgetMgr->getSharingWidget(fileId));
}

void StudyActivityShareWidget::refreshImageArray(QJsonObject report, QSharedPointer<OpaqueCommonPod> pod)
{
    if (page())
        page()->commitExamEditImgs(report, pod);
}

void StudyActivityShareWidget::refreshHomeworkImageArray(QJsonArray images, bool flag)
{
    if (page())
        page()->refreshImageArray(images, flag);
}

bool StudyActivityShareWidget::isNoticeHomeworkImageEditor()
{
    const auto find = [this](const QString &fileId) {
        return qobject_cast<HomeworkImageEditorWidget *>(m_widgetMgr->getSharingWidget(fileId));
    };
    auto *shared = find(imageEditorId());
    auto *editor = shared && shared->isEnableEdit()
        ? shared
        : find(BizUtils::formatNotShareOverMoleFileId(imageEditorId()));
    if (editor) {
        editor->noticeCloseImageFirst();
        return true;
    }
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

// Pictures of an exam whose page has closed could not be handed back.
bool StudyActivityShareWidget::isNoticeOwnExamImages()
{
    auto *editor = qobject_cast<ExamImageEditorWidget *>(ExamImages::openedBy(fileId(), m_widgetMgr,
        {WindowIds::StudyActivityExamImage, WindowIds::OwnStudyActivityExamImage, WindowIds::ExamImage,
            WindowIds::OwnExamImage}));
    if (editor)
        editor->showCloseImageFirstNotice(false);
    return editor;
}

// --- Closing

QString StudyActivityShareWidget::whyNotClose() const
{
    const QPointer<Model> model = Model::getInstance();
    const bool mayClose = m_isOwner || (model && (model->isTeacherLike(0) || model->isGroupLeader(0)));
    if (!mayClose)
        return trId("ID_ExamResourceShare_OnlyTeacherOrOwnerCanClose");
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

void StudyActivityShareWidget::onCloseTriggered()
{
    makeCloseTriggeredRetValue(false);
    if (!m_authority || (page() && page()->isRecordBarShowing()))
        return;
    const QString reason = whyNotClose();
    if (!reason.isEmpty()) {
        ThemeMessageBox<0>::warning(this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning), reason);
        return;
    }
    if (m_isOwner && (isNoticeHomeworkImageEditor() || isNoticeOwnExamImages()))
        return;
    if (!m_isOwner)
        closeHomeworkImageEditor();
    SharingWidget::onCloseTriggered();
}

void StudyActivityShareWidget::onControlLMS(bool open)
{
    if (!open)
        onCloseTriggered();
}

// The page asks for it, and knows why.
void StudyActivityShareWidget::forceCloseHomeworkAndImageWidget()
{
    closeHomeworkImageEditor();
    SharingWidget::onCloseTriggered();
}

void StudyActivityShareWidget::closeHomeworkImageEditor()
{
    const QString examImages = isExamWindow() ? WindowIds::ExamImage : WindowIds::StudyActivityExamImage;
    for (const QString &id : {imageEditorId(), examImages}) {
        if (SharingWidget *editor = m_widgetMgr->getSharingWidget(id))
            editor->SharingWidget::onCloseTriggered();
    }
}
