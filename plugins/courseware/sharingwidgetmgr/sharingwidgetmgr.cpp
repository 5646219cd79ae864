#include "sharingwidgetmgr.h"

#include "sharingwidget/sharingwidget.h"
#include "ui_sharingwidgetmgr.h"
#include "windowpopup.h"

#include <ExtensionHost/extension.h>
#include <KvoServerProxy/signallistener.h>
#include <KvoUtils/buttonrestorecourseware.h>
#include <KvoUtils/iclassroommgr.h>
#include <KvoUtils/iclouddiskmgr.h>

SharingWidgetMgr::SharingWidgetMgr(QWidget *parent)
    : IPptMgr(parent)
    , ui(std::make_unique<Ui::SharingWidgetMgr>())
    , m_cloudDisk(Extension::instance()->getObject<ICloudDiskMgr>())
    , m_popupWidget(std::make_unique<WindowPopup>())
{
    ui->setupUi(this);
    m_tabStyleSheet = styleSheet();
    hide();
}

SharingWidgetMgr::~SharingWidgetMgr() = default;

void SharingWidgetMgr::createBtnRestoreShareWidget(
    ClassroomInterface *classroom, ButtonRestoreCourseware *button)
{
    m_classroom = classroom;
    m_restoreButton = button;
}

QWidget *SharingWidgetMgr::getWidget(QString fileId)
{
    return getSharingWidget(fileId);
}

MainMenuBar *SharingWidgetMgr::getMainMenuBar() const
{
    return m_classroom ? m_classroom->mainMenuBar() : nullptr;
}

IClassRoomMgr *SharingWidgetMgr::getClassroomMgr() const
{
    return Extension::instance()->getObject<IClassRoomMgr>();
}

QWidget *SharingWidgetMgr::getPopupWidget() const
{
    return m_popupWidget.get();
}

bool SharingWidgetMgr::eventFilter(QObject *watched, QEvent *event)
{
    return IPptMgr::eventFilter(watched, event);
}

void SharingWidgetMgr::resizeEvent(QResizeEvent *event)
{
    IPptMgr::resizeEvent(event);
}
