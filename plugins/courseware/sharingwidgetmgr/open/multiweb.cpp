// The browser in which students practise.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/classroles.h"
#include "common/textid.h"
#include "MultWebShare/multwebsharewidget/multwebsharewidget.h"
#include "sharingwidgetmgr/newwindow.h"

#include <KvoBase/kvosettings.h>

namespace {

const QString PracticeId = QStringLiteral("MultBrowser"); // a class has one

MultWebShareWidget *practiceWindow(const SharingWidgetMgr *manager)
{
    return qobject_cast<MultWebShareWidget *>(manager->getSharingWidget(PracticeId));
}

} // namespace

void SharingWidgetMgr::openMultWebShare(QString url, bool flag, WebShowType type)
{
    if (checkCanOpenMore())
        createMultWebShareWidgetAsTool(url, flag, type, flag, QString());
}

// Without such a window everything is allowed.
void SharingWidgetMgr::multiWebShareStatus(bool &canOperate, bool &notPracticing)
{
    MultWebShareWidget *window = practiceWindow(this);
    canOperate = !window || window->canOperationWidget();
    notPracticing = !window || window->isNotPracticing();
}

void SharingWidgetMgr::createMultWebShareWidgetAsTool(
    QString url, bool isHideAddressBar, WebShowType webType, bool isLabPage, QString urlFrom)
{
    if (!isLabPage && KvoSettings::instance()->isEnabledTeenModeConfig(TeenModeConfig::NoWebLinks)) {
        showTips(trId("ID_YouthMode"), nullptr);
        return;
    }
    if (!m_authority)
        return;
    if (SharingWidget *page = getSharingWidget(QStringLiteral("browser")))
        page->onCloseTriggered();

    MultWebShareWidget *open = practiceWindow(this);
    const bool isReused
        = open && (!open->canOperationWidget() || (!isHideAddressBar && !open->isHideAddressBar()));
    if (open && !isReused)
        open->onCloseTriggered(); // refused while students practise
    if (checkExistAndMoveTop(PracticeId)) {
        setShowPosition(getSharingWidget(PracticeId));
        return;
    }

    if (ClassRoles::teachesInMasterRoom())
        sendCloseWebShareMole();
    const QPointer<MultWebShareWidget> window = new MultWebShareWidget(FileKey(), webType, this);
    const bool isOpen
        = openNewWindow(window, {MultWebShareWidget::OpeningSize, NewWindow::Tool}, [&](const QRect &area) {
              window->setUrlFrom(urlFrom);
              window->init(PracticeId, area, url, isHideAddressBar, isLabPage);
          });
    if (isOpen)
        window->sendNewFeatureNotice();
}

bool SharingWidgetMgr::closeMultWebShare()
{
    MultWebShareWidget *window = practiceWindow(this);
    if (!window)
        return true;
    if (window->canOperationWidget() && window->isNotPracticing()) {
        window->onCloseTriggered();
        return true;
    }
    window->showBalloonTip(trId(window->canOperationWidget() ? "ID_Stop_Ppracticing_When_Close"
                                                             : "ID_You_Need_To_Close_MultWebShare"));
    return false;
}
