#include "sharingwidget.h"

#include "dragandresize.h"
#include "sharingwidgettool.h"

#include <KvoBase/kvosettings.h>
#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/model.h>

#include <QToolButton>

namespace {

quint64 localUserId()
{
    return KvoEngine::CoreEngine::instance()->userId();
}

} // namespace

void SharingWidget::setAuthority(bool authority)
{
    const bool isTaken = m_authority && !authority;
    const bool isGiven = !m_authority && authority;
    if (!authority)
        setCursor(Qt::ArrowCursor);
    m_authority = authority;

    const bool mayClose = canClose() && canOperationWidget();
    const bool mayOperate = authority && canOperationWidget();
    m_closeButton->setEnabled(mayClose);
    const bool mayArrange = mayOperate && mayArrangeClass();
    m_maximizeButton->setEnabled(mayArrange);
    m_minimizeButton->setEnabled(mayArrange);
    m_titleBar->setEnabled(mayOperate);
    if (m_widgetTool) {
        m_widgetTool->setToolEnabled(mayOperate);
        m_widgetTool->setCloseEnabled(mayClose);
        m_widgetTool->setMinMaxEnabled(mayArrange);
    }
    m_dragAndResize->updateResizeEnabled();
    if (isTaken && !isExpansionScreen())
        m_dragAndResize->abandon();
    // Else his first status would say that he has moved it, and not what else he has changed.
    if (isGiven && !m_shared.last().area.isNull())
        standAsShared();
}

bool SharingWidget::canClose()
{
    const QPointer<Model> model = Model::getInstance();
    const ClassroomConfig *school = model ? model->getOrganization() : nullptr;
    if (!school || !school->limitStudentsCloseCourseWare())
        return m_authority;
    return model->isTeacherLike(0) || model->isGroupLeader(0) || isMyOpen();
}

bool SharingWidget::mayPutAway() const
{
    const QPointer<Model> model = Model::getInstance();
    return !model || model->teaches() || isLeader() || (m_authority && !isLedByOthers());
}

bool SharingWidget::isLedByOthers() const
{
    const QPointer<Model> model = Model::getInstance();
    if (belongsToTeachers() && model->isTaught())
        return true;
    const Model::Presence opener = isMyOpen() ? Model::Gone : model->presence(m_openerUid);
    return opener == Model::Unknown || (opener == Model::Here && model->mayOperate(m_openerUid));
}

bool SharingWidget::belongsToTeachers() const
{
    const QPointer<Model> model = Model::getInstance();
    return hasPageForEach() || (model && model->teaches(m_openerUid));
}

bool SharingWidget::isShownByAnother() const
{
    const QPointer<Model> model = Model::getInstance();
    return model && !isMyOpen() && model->presence(m_openerUid) == Model::Here;
}

bool SharingWidget::isAbandoned() const
{
    const QPointer<Model> model = Model::getInstance();
    return model && !isMyOpen() && !model->isOnline(m_openerUid);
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

bool SharingWidget::canMeUseScaleWebPage() const
{
    return isMyOpen() && isMyClient()
        && KvoSettings::instance()
               ->getBackgroundConfig(QStringLiteral("LMSSupportInRoomScale"), true)
               .toBool();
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
