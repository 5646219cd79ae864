// The browser in which students practise.

#include "common/classroles.h"
#include "common/textid.h"
#include "common/windowids.h"
#include "MultWebShare/multwebsharewidget/multwebsharewidget.h"
#include "sharingwidgetmgr/fileopeners.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include <KvoBase/kvosettings.h>

namespace {

MultWebShareWidget *practiceWindow(const SharingWidgetMgr *manager)
{
    return qobject_cast<MultWebShareWidget *>(manager->getSharingWidget(WindowIds::PracticeBrowser));
}

void openPage(WindowOpener &opener, const QString &url, bool isHideAddressBar, WebShowType webType,
    bool isLabPage, const QString &urlFrom)
{
    SharingWidgetMgr *manager = opener.manager();
    if (!isLabPage && KvoSettings::instance()->isEnabledTeenModeConfig(TeenModeConfig::NoWebLinks)) {
        manager->showTips(trId("ID_YouthMode"), nullptr);
        return;
    }
    if (!opener.hasAuthority() || opener.comesBack(WindowIds::PracticeBrowser))
        return;

    const auto open = [=, &opener] {
        if (ClassRoles::teachesInMasterRoom())
            manager->sendCloseWebShareMole();
        const QPointer<MultWebShareWidget> window = new MultWebShareWidget(FileKey(), webType, manager);
        const bool isOpen = opener.openNewWindow(
            window, {MultWebShareWidget::OpeningSize, NewWindow::Tool}, [&](const QRect &area) {
                window->setUrlFrom(urlFrom);
                window->init(WindowIds::PracticeBrowser, area, url, isHideAddressBar, isLabPage);
            });
        if (isOpen)
            window->sendNewFeatureNotice();
    };
    opener.openInPlaceOf(WindowIds::Browser, [=, &opener] {
        MultWebShareWidget *before = practiceWindow(manager);
        const bool isReused = before && before->isMyOpen() && before->isMyClient() && !isHideAddressBar
            && !before->isHideAddressBar();
        if (!isReused) {
            opener.openInPlaceOf(WindowIds::PracticeBrowser, open);
            return;
        }
        opener.checkExistAndMoveTop(WindowIds::PracticeBrowser);
        opener.setShowPosition(before);
        if (!url.isEmpty()) // whatever is written there stays
            before->showBalloonTip(before->whyItStays());
    });
}

const bool opensFiles = FileOpeners::add(
    &CoursewareFileDetail::signalEdxFile, [](const ResolvedFile &file, const QString &content) {
        const QPointer<QWidget> before = practiceWindow(file.manager());
        file.manager()->openMultWebShare(content, false, Edx);
        file.restoreFromPackage();
        return practiceWindow(file.manager()) != before.data();
    });

} // namespace

void SharingWidgetMgr::openMultWebShare(QString url, bool flag, WebShowType type)
{
    qInfo() << "XKXKXK===will check can open more";
    if (!m_opener.checkCanOpenPage())
        return;
    createMultWebShareWidgetAsTool(url, flag, type, flag, QString());
    qInfo() << "XKXKXK===create mult web share over";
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
    openPage(m_opener, url, isHideAddressBar, webType, isLabPage, urlFrom);
}
