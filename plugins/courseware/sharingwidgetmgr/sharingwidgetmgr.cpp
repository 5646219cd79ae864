#include "sharingwidgetmgr.h"

#include "common/windowids.h"
#include "sharingwidget/sharingwidget.h"
#include "tabstyle.h"
#include "ui_sharingwidgetmgr.h"
#include "windowpopup.h"

#include <ExtensionHost/extension.h>
#include <KvoBase/aisignals.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoServerProxy/signallistener.h>
#include <KvoUtils/buttonrestorecourseware.h>
#include <KvoUtils/iclassroommgr.h>
#include <KvoUtils/iclouddiskmgr.h>
#include <LessonRoom/clientexpansionmgr.h>
#include <LinkEngine/kvospeaker.h>
#include <LinkEngine/model.h>

#include <QTabBar>

SharingWidgetMgr::SharingWidgetMgr(QWidget *parent)
    : IPptMgr(parent)
    , ui(std::make_unique<Ui::SharingWidgetMgr>())
    , m_cloudDisk(Extension::instance()->getObject<ICloudDiskMgr>())
    , m_popupWidget(std::make_unique<WindowPopup>())
{
    ui->setupUi(this);
    m_tabStyleSheet = styleSheet();
    auto *tabStyle = new TabStyle;
    tabStyle->setParent(tabBar());
    tabBar()->setStyle(tabStyle);
    tabBar()->setEnabled(m_authority);
    tabBar()->setFocusPolicy(Qt::NoFocus); // else its arrow keys would switch for this member only
    tabBar()->installEventFilter(this);
    hide();

    m_dockTimer.setSingleShot(true);
    m_dockTimer.setInterval(1);
    connect(&m_dockTimer, &QTimer::timeout, this, &SharingWidgetMgr::updateRestoreIcon);
    connect(&m_dockTimer, &QTimer::timeout, this, &SharingWidgetMgr::refreshCoursewareList);
    connect(m_popupWidget.get(), &WindowPopup::clicked, this, &QTabWidget::tabBarClicked);

    connectCloudDisk();
    connectEnvironment();
    initSkizzePen();
    initGlobalInfoTimer();
}

SharingWidgetMgr::~SharingWidgetMgr()
{
    clearPptMgr();
}

// The client's object is known by its signatures only.
void SharingWidgetMgr::connectCloudDisk()
{
    if (!m_cloudDisk) {
        qWarning() << "SharingWidgetMgr works without a cloud disk";
        return;
    }
    connect(m_cloudDisk, SIGNAL(imageShowRequested(QString)), this, SLOT(createImageShareWidget(QString)));
    connect(m_cloudDisk, SIGNAL(signalOpenMateriallibraryFile(QString, QString, QString)), this,
        SLOT(onOpenMateriallibraryFile(QString, QString, QString)));
    connect(this, SIGNAL(openEdv(QString, QString, QString)), m_cloudDisk,
        SIGNAL(edvShowRequested(QString, QString, QString)));
    connect(this, SIGNAL(openEdt(QString)), m_cloudDisk, SIGNAL(edtShowRequested(QString)));
    connect(m_cloudDisk, SIGNAL(openFile(quint64, QString)), this, SLOT(openFile(quint64, QString)));
}

void SharingWidgetMgr::connectEnvironment()
{
    m_disconnectListener = std::make_unique<SignalListener<Relay::AccessDisconnected>>(
        [this](const auto &) {
            const auto model = Model::getInstance();
            if (model && !model->isLocalClassroom())
                onNetworkBreakdown();
        },
        this);

    auto *speaker = new KvoSpeaker(this);
    connect(speaker, &KvoSpeaker::currentDeviceChanged, this, &SharingWidgetMgr::reopenMediaWidget);
    connect(speaker, &KvoSpeaker::systemDefaultDeviceChanged, this, &SharingWidgetMgr::reopenMediaWidget);

    connect(ClientExpansionMgr::instance(), &ClientExpansionMgr::sigRestoreKejie, this,
        [this](const std::shared_ptr<KejieInfo> &info) {
            if (info)
                fromExpansionBuffer(info->status, info->screenIndex, info->sourceUid, info->moleFileId,
                    MOLE::Palette, false, info->clientId);
        });

    AISignals *assistant = &AISignals::instance();
    connect(assistant, &AISignals::controlCourseware, this, &SharingWidgetMgr::onControlCourseware);
    connect(assistant, &AISignals::controlCoursewareTurnPage, this,
        &SharingWidgetMgr::onControlCoursewareTurnPage);
    connect(assistant, &AISignals::controlPptStep, this, &SharingWidgetMgr::onControlPptStep);
    connect(assistant, &AISignals::controlPlayer, this, &SharingWidgetMgr::onControlPlayer);

    connect(ImSignalObject::instance(), &ImSignalObject::signalOpenWindowInClassroom, this,
        &SharingWidgetMgr::openSubStudyActivityShareWidget);
}

// --- Around the windows

MainMenuBar *SharingWidgetMgr::getMainMenuBar() const
{
    return m_classroom ? m_classroom->mainMenuBar() : nullptr;
}

IClassRoomMgr *SharingWidgetMgr::getClassroomMgr() const
{
    return Extension::instance()->getObject<IClassRoomMgr>();
}

void SharingWidgetMgr::setAuthority(bool authority)
{
    m_authority = authority;
    for (SharingWidget *window : m_windows.windows()) {
        window->setAuthority(authority && !window->isExpansionScreen());
        if (authority)
            window->loadDockBtn();
    }
    for (SharingWidget *window : qAsConst(m_extendWidgets))
        window->setAuthority(authority);

    tabBar()->setEnabled(authority);
    if (m_restoreButton)
        m_restoreButton->setAuthority(authority);
    if (!authority)
        hideCoursewareList();
}

bool SharingWidgetMgr::hasAuthority() const
{
    const auto model = Model::getInstance();
    return model && model->getCommandUserSettings()->isAuthorized(Model::getLocalUserId());
}

// --- Open windows

QWidget *SharingWidgetMgr::getWidget(QString fileId)
{
    return getSharingWidget(fileId);
}

SharingWidget *SharingWidgetMgr::getPptVideoWidget() const
{
    for (SharingWidget *window : m_windows.windows()) {
        if (window->fileId().startsWith(WindowIds::SlideVideo))
            return window;
    }
    return nullptr;
}

void SharingWidgetMgr::setCurrentSharingWidgets(QWidget *widget)
{
    m_currentWidget = qobject_cast<SharingWidget *>(widget);
}
