#include "sharingwidget.h"

#include "common/filetypes.h"
#include "common/textid.h"
#include "coursewarefiledetail/fileviewtrack.h"
#include "sharingwidgettool.h"

#include "sharingwidgetmgr/windowfactory.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/resizehandler.h>
#include <KvoWidgets/simplemessagepopup.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QToolButton>

namespace {

constexpr int NoticeTime = 2000; // ms

quint64 localUserId()
{
    return KvoEngine::CoreEngine::instance()->userId();
}

} // namespace

// --- Who may operate and close

void SharingWidget::setAuthority(bool authority)
{
    const bool isTaken = m_authority && !authority;
    if (!authority)
        setCursor(Qt::ArrowCursor);
    m_authority = authority;

    const bool mayClose = canClose() && canOperationWidget();
    const bool mayOperate = authority && canOperationWidget();
    m_closeButton->setEnabled(mayClose);
    m_maximizeButton->setEnabled(mayOperate);
    m_minimizeButton->setEnabled(mayOperate);
    m_titleBar->setEnabled(mayOperate);
    if (m_widgetTool) {
        m_widgetTool->setToolEnabled(mayOperate);
        m_widgetTool->setCloseEnabled(mayClose);
    }
    updateResizeEnabled();
    if (isTaken && !isExpansionScreen())
        abandonGesture();
}

bool SharingWidget::canClose()
{
    const QPointer<Model> model = Model::getInstance();
    const ClassroomConfig *school = model ? model->getOrganization() : nullptr;
    if (!school || !school->limitStudentsCloseCourseWare())
        return m_authority;
    return model->isTeacherLike(0) || model->isGroupLeader(0) || isMyOpen();
}

void SharingWidget::initOpenerUid()
{
    m_openerUid = localUserId();
}

bool SharingWidget::isMyOpen() const
{
    return m_openerUid == localUserId();
}

bool SharingWidget::isMyClient() const
{
    const QPointer<Model> model = Model::getInstance();
    return model && model->getClientID() == m_createClientID;
}

bool SharingWidget::canMeUseWebPageReloadBtn() const
{
    return isMyOpen() && isMyClient();
}

bool SharingWidget::isFirstClientAuthorized() const
{
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return false;
    if (!model->isClientNew())
        return model->getClientID() == 0;
    return model->isFirstAuthorized(true) && (model->isClientIdMinimum() || model->getClientID() == 0);
}

// --- Closing

void SharingWidget::onCloseTriggered()
{
    qInfo() << "onCloseTriggered";
    if (!isExpansionScreen()) {
        if (!m_authority)
            return;
        sendFileViewOperationTrack(1);
        sendSharingExtensionInfo(true);
    }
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

void SharingWidget::clearRemoteBlackboardData()
{
    if (isSlideKind())
        clearPptBoardMoleDataFromRemote();
    else
        deinit();
}

void SharingWidget::deinit()
{
    if (m_whiteBoardEnabled)
        clearWhiteBoard();
}

void SharingWidget::onBasicBreakDown()
{
    unRegWhiteBoard();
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
    emit activateWidget(this);
    SimpleMessagePopup::popupSimpleMessage(text, NoticeTime, this);
}

// --- What is open, for the assistant

PlayerKind SharingWidget::playerKindOf(WidgetType type)
{
    switch (type) {
    case PptV10:
        return DeckV10;
    case Ippt:
        return IpptDeck;
    case Eppt:
        return EpptDeck;
    default:
        return PlainDeck;
    }
}

bool SharingWidget::isSlideKind() const
{
    return m_widgetType == H5Ppt || playerKindOf(m_widgetType) != PlainDeck;
}

bool SharingWidget::isPptType() const
{
    const FileTypes::Sort sort = FileTypes::sortOf(m_filename);
    return sort == FileTypes::Slides || sort == FileTypes::OwnSlides;
}

bool SharingWidget::isPdfType() const
{
    return FileTypes::sortOf(m_filename) == FileTypes::Pdf;
}

bool SharingWidget::isEpubType() const
{
    return FileTypes::sortOf(m_filename) == FileTypes::Epub;
}

bool SharingWidget::isWordType() const
{
    return FileTypes::sortOf(m_filename) == FileTypes::Word;
}

bool SharingWidget::isAudioType() const
{
    return FileTypes::sortOf(m_filename) == FileTypes::Audio;
}

bool SharingWidget::isVideoType() const
{
    return FileTypes::sortOf(m_filename) == FileTypes::Video;
}

bool SharingWidget::isDocumentType() const
{
    return WindowFactory::kindOf(m_widgetType).traits.testFlag(WindowKind::Document);
}

bool SharingWidget::isCoursewareType() const
{
    return isDocumentType() || isAudioType() || isVideoType();
}

// --- Usage events

void SharingWidget::sendFileViewOperationTrack(int operation)
{
    trackFileViewOperation(m_fileKey, m_fileKey.fileType, operation, true, m_pageCount, m_fileLength);
}

void SharingWidget::trackSlidesClosed() const
{
    const QPointer<Model> model = Model::getInstance();
    KvoUtils::sendKvoPptTrack(userFileIdOf(fileId()), playerKindOf(m_widgetType), 3, true,
        model ? model->getCourseId() : 0, model ? model->getClassroomId() : 0);
}

void SharingWidget::trackOperationNormalInfo(QMap<QString, QVariant> &params) const
{
    if (const QPointer<Model> model = Model::getInstance()) {
        model->getCommonTrackParams(params);
        params[QStringLiteral("group_id")] = int(model->getGroupId(0));
    }
    params[QStringLiteral("user_file_id")] = fileId().section(QLatin1Char('-'), 0, 0);
    params[QStringLiteral("file_name")] = filename();
    params[QStringLiteral("window_size")] = m_widgetMgr->getFullScreen()
        ? QStringLiteral("全屏")
        : QStringLiteral("%1*%2").arg(m_area.width()).arg(m_area.height());
}
