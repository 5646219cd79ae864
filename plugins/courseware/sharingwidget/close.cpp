#include "sharingwidget.h"

#include "common/textid.h"
#include "common/thememessagebox.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoPainter/boardtools.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/simplemessagepopup.h>
#include <LinkEngine/model.h>

#include <QCloseEvent>
#include <QDebug>

#include <utility>

namespace {

constexpr int NoticeTime = 2000; // ms

} // namespace

void SharingWidget::onCloseTriggered()
{
    qInfo() << "onCloseTriggered";
    m_closesOnceBack = m_widgetMgr->isAwaited(this); // the class couldn't hear of it now
    if (m_closesOnceBack)
        return;
    if (!isExpansionScreen()) {
        if (!m_authority)
            return;
        sendFileViewOperationTrack(1);
        sendSharingExtensionInfo(true);
    }
    m_widgetMgr->closeEditorsOf(*this, WindowSurroundings::ClosedHere);
    letGo();
    sendSharingInfo(MOLE::Palette, false, true, false);
    clearRemoteBlackboardData();
    if (!isExpansionScreen()) {
        if (m_widgetType == WebShare)
            unRegWhiteBoard();
        makeCloseTriggeredRetValue(true);
        if (isSlideKind())
            trackSlidesClosed();
    }
    emit widgetClose(this); // the last step: the window may be gone when this returns
}

void SharingWidget::onClosePressed()
{
    const bool mayClose = m_authority || isExpansionScreen(); // tabs can be pressed without
    const QPointer<SharingWidget> guard(this);
    if (mayClose && losesWriting()
        && !ThemeMessageBox<0>::acceptsLoss(
            this, trId("ID_SharingWidget_WritingLost").arg(getDockItemName())))
        return;
    if (guard && !hasClosed())
        onCloseTriggered();
}

void SharingWidget::closeIfDecided()
{
    if (m_closesOnceBack)
        SharingWidget::onCloseTriggered(); // he has been asked already
}

// Nobody else would ever see it.
void SharingWidget::closeUnheard()
{
    if (!manager() || hasClosed())
        return;
    emit manager()->extendFileToast(trId("ID_SharingWidget_NotShared").arg(getDockItemName()));
    m_widgetMgr->onCloseWidget(this, false);
}

void SharingWidget::letGo()
{
    if (std::exchange(m_hasLetGo, true))
        return;
    keepWork();
    BoardTools::instance()->giveBackAfter(this);
}

void SharingWidget::closeEvent(QCloseEvent *event)
{
    if (isExpansionScreen() && event->spontaneous() && m_isTeacher) {
        event->ignore(); // the host decides
        QTimer::singleShot(1, this, [this] { m_widgetMgr->closeExtended(this); });
        return;
    }

    letGo();
    m_closeSent = true;
    const QPointer<Model> model = Model::getInstance();
    if (isSlideKind() && model && model->isLocalClassroom())
        clearPptBoardMoleDataFromRemote();
    unRegWhiteBoard(); // its name may belong to another window before this one is deleted
    emit signalCoursewarePreviewFinished(QSharedPointer<OpaqueCommonPod>::create(
        m_fileKey.previewParams ? QVariant::fromValue(m_fileKey.previewParams) : QVariant()));
    QWidget::closeEvent(event);
}

void SharingWidget::clearRemoteBlackboardData()
{
    if (isSlideKind())
        clearPptBoardMoleDataFromRemote();
    else
        deinit();
}

void SharingWidget::deinit()
{
    if (m_whiteBoardEnabled && !m_leavesBoard)
        clearWhiteBoard();
}

void SharingWidget::makeCloseTriggeredRetValue(bool value)
{
    if (!m_closeTriggeredRetValue)
        m_closeTriggeredRetValue = QSharedPointer<OpaqueCommonPod>::create();
    m_closeTriggeredRetValue->setValue(0, value);
}

void SharingWidget::closeNoticeWhileMaskedByOther(QSharedPointer<OpaqueCommonPod> context)
{
    commonCloseNotice(context);
}

void SharingWidget::commonCloseNotice(QSharedPointer<OpaqueCommonPod> context)
{
    if (!m_authority)
        return;

    QString text = context ? context->first().toString() : QString();
    if (text.isEmpty())
        text = trId("ID_HomeworkImageEditort_CloseTaskImageFirst");
    comeForward();
    SimpleMessagePopup::popupSimpleMessage(text, NoticeTime, this);
}

void SharingWidget::comeForward()
{
    if (m_minimum)
        m_widgetMgr->clickCoursewareBtn(fileId());
    emit activateWidget(this);
}
