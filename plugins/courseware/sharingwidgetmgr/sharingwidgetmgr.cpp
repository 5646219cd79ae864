/*
 * Sets up the manager, ties it to the signals of the client, the speaker, the assistant and the
 * class, and hands most calls on to the part in charge: dock, extended windows, assistant or pen.
 * The parts work on the same m_windows, so a change made by one is seen by the others. A lost
 * connection takes two steps: onNetworkBreakdown() puts the windows aside, and
 * onConnectionChanged() settles what became of them once the class has told its state.
 */
#include "sharingwidgetmgr.h"

#include "assistant.h"
#include "disabledbuttontips.h"
#include "dock.h"
#include "extendedwindows.h"
#include "fullscreen.h"
#include "pageeditors.h"
#include "pen.h"
#include "sharingwidget/sharingwidget.h"

#include <ExtensionHost/extension.h>
#include <KvoBase/aisignals.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoServerProxy/signallistener.h>
#include <KvoUtils/iclassroommgr.h>
#include <KvoUtils/iclouddiskmgr.h>
#include <KvoUtils/skizzepentracker.h>
#include <KvoWidgets/balloontipinroom.h>
#include <LessonRoom/clientexpansionmgr.h>
#include <LinkEngine/kvospeaker.h>
#include <LinkEngine/model.h>

#include <QTabBar>
#include <QToolTip>

// Members are built in the order of their declaration in the class, not of this list. m_windows
// has to come before the parts that refer to it, and m_dock before m_pen, which gets its bare
// pointer. The parts receive a manager that is still half built, so their constructors must not
// call back into members declared later.
SharingWidgetMgr::SharingWidgetMgr(QWidget *parent)
    : IPptMgr(parent)
    , m_cloudDisk(Extension::instance()->getObject<ICloudDiskMgr>())
    , m_fullScreen(std::make_unique<FullScreen>(this, m_windows))
    , m_dock(std::make_unique<Dock>(this, m_windows))
    , m_assistant(std::make_unique<Assistant>(m_windows, this))
    , m_pen(std::make_unique<Pen>(this, m_windows, m_dock.get()))
    , m_extended(std::make_unique<ExtendedWindows>(this))
    , m_pageEditors(std::make_unique<PageEditors>(this, m_windows))
{
    // Still false here: the tabs stay disabled until setAuthority() is called with true.
    tabBar()->setEnabled(m_authority);
    new DisabledButtonTips(this);
    // The windows float at first. An explicit hide() also keeps Qt from showing this widget along
    // with its parent.
    hide();

    connectCloudDisk();
    connectEnvironment();
    initGlobalInfoTimer();
}

SharingWidgetMgr::~SharingWidgetMgr()
{
    // Runs in the destructor's body because the parts and the window list still exist here.
    clearPptMgr();
}

// The client's object is known by its signatures only.
void SharingWidgetMgr::connectCloudDisk()
{
    if (!m_cloudDisk) {
        qWarning() << "SharingWidgetMgr works without a cloud disk";
        return;
    }
    // Connections by string are checked at run time only: if a parameter list changes on either
    // side, the connect fails with a mere warning. openFile() fits in spite of its third
    // parameter, since moc also offers the form without the default argument.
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
                m_extended->fromExpansionBuffer(info->status, info->screenIndex, info->sourceUid,
                    info->moleFileId, MOLE::Palette, false, info->clientId);
        });

    AISignals *assistant = &AISignals::instance();
    // The assistant reads the answers from suc and errorMsg, which are references. That needs
    // direct connections, with the slot done before the emit returns.
    connect(assistant, &AISignals::controlCourseware, this, &SharingWidgetMgr::onControlCourseware);
    connect(assistant, &AISignals::controlCoursewareTurnPage, this,
        &SharingWidgetMgr::onControlCoursewareTurnPage);
    connect(assistant, &AISignals::controlPptStep, this, &SharingWidgetMgr::onControlPptStep);
    connect(assistant, &AISignals::controlPlayer, this, &SharingWidgetMgr::onControlPlayer);

    connect(ImSignalObject::instance(), &ImSignalObject::signalOpenWindowInClassroom, this,
        &SharingWidgetMgr::openSubStudyActivityShareWidget);
}

// --- Around the windows

void SharingWidgetMgr::createBtnRestoreShareWidget(
    ClassroomInterface *classroom, ButtonRestoreCourseware *button)
{
    m_classroom = classroom;
    m_dock->setUp(classroom, button);
    sendLeftTexts();
    tellOfUnsavedText();
}

IClassRoomMgr *SharingWidgetMgr::getClassroomMgr() const
{
    return Extension::instance()->getObject<IClassRoomMgr>();
}

void SharingWidgetMgr::setAuthority(bool authority)
{
    // Set before the windows hear of it, so that mayOperate() already gives the new answer if they
    // ask.
    m_authority = authority;
    for (SharingWidget *window : m_windows.windows()) {
        // A window of the main list that is an expansion screen gets no authority here, even when
        // the member has it. Those listed in m_extended get it unchanged below.
        window->setAuthority(authority && !window->isExpansionScreen());
        if (authority)
            window->loadDockBtn();
    }
    for (SharingWidget *window : m_extended->windows())
        window->setAuthority(authority);

    tabBar()->setEnabled(authority);
    m_dock->setAuthority(authority);
    QToolTip::hideText(); // it may say what this member could do before
}

bool SharingWidgetMgr::hasAuthority() const
{
    // Asks the model each time, so the answer can differ from m_authority until the client calls
    // setAuthority().
    const auto model = Model::getInstance();
    return model && model->getCommandUserSettings()->isAuthorized(Model::getLocalUserId());
}

// --- Open windows

QWidget *SharingWidgetMgr::getWidget(QString fileId)
{
    return getSharingWidget(fileId);
}

// --- A lost connection

void SharingWidgetMgr::onNetworkBreakdown()
{
    // Nobody reads this variable. It is held for its lifetime, which has to span all the changes
    // below.
    const auto others = SkizzePenTracker::instance()->followOthers();
    forgetStatuses();
    // Comes before the layout changes: mayTell() refuses for windows that are put aside. The two
    // calls below pass send as false as well, so leaving full screen and unfolding stay on this
    // member's screen.
    m_awaited.putAside();
    setFullScreen(false, false);
    setWidgetMinimize(false, false, false, true);
    m_extended->await();
}

// The class has told all that it has.
void SharingWidgetMgr::onConnectionChanged(bool isConnected)
{
    if (!isConnected)
        return;
    m_awaited.goOn();
    m_keyboard.settleSoon();
    m_extended->closeMissing();
    m_windows.forEach(std::mem_fn(&SharingWidget::closeOnceBack));
}

// --- Extended screens

void SharingWidgetMgr::expansionSharingInformSlot(QByteArray data, uchar screenIndex, qulonglong sourceUid,
    QString moleFileId, MOLE::MoleType moleType, bool realTime, uchar clientID)
{
    m_extended->receive(data, screenIndex, sourceUid, moleFileId, moleType, realTime, clientID);
}

void SharingWidgetMgr::setCurrentSharingWidgets(QWidget *widget)
{
    // Null and a widget of another class both arrive as null.
    m_extended->setCurrent(qobject_cast<SharingWidget *>(widget));
}

void SharingWidgetMgr::manageExtendedWindow(SharingWidget *window)
{
    m_extended->add(window);
}

void SharingWidgetMgr::closeExtended(SharingWidget *window)
{
    emit extendSharingClose(window);
}

void SharingWidgetMgr::clearExtendSharing()
{
    // Done first, while m_extended still lists its windows.
    for (SharingWidget *window : m_extended->windows())
        window->clearRemoteBlackboardData();
    m_extended->leave();
}

// --- Minimised windows

void SharingWidgetMgr::setWidgetMinimize(bool minimize, bool send, bool withoutAnimation, bool animateEach)
{
    m_dock->setAllMinimized(minimize, withoutAnimation, animateEach);
    if (!minimize)
        refreshDisplay();
    // Must follow the dock's change, because the message takes its second byte from
    // m_dock->isAllMinimized().
    if (send)
        sendWidgetsGlobalInfo();
}

void SharingWidgetMgr::setMinimizeSlot(SharingWidget *window, bool minimised)
{
    m_awaited.onMinimisedTold(window->fileId());
    // In full screen a minimised window gives up its tab, and one that is unfolded gets a tab
    // again.
    if (getFullScreen())
        minimised ? m_fullScreen->remove(window) : m_fullScreen->add(window);
    updateRestoreBtn();
}

void SharingWidgetMgr::minmizeAnimation(SharingWidget *window, bool isLocal)
{
    m_dock->minmizeAnimation(window, isLocal);
}

void SharingWidgetMgr::tabletMinimizeAnimation(SharingWidget *window, bool isLocal)
{
    m_dock->tabletMinimizeAnimation(window, isLocal);
}

void SharingWidgetMgr::updateRestoreBtn()
{
    m_dock->updateRestoreBtn();
    // The pen has to know which windows are shown, so whoever updates the button updates the pen
    // with it.
    updateToTracker();
}

void SharingWidgetMgr::clickCoursewareBtn(const QString &fileId)
{
    m_dock->clickCoursewareBtn(fileId);
}

void SharingWidgetMgr::triggeredOnShow(QString fileId, bool show)
{
    m_dock->triggeredOnShow(fileId, show);
}

void SharingWidgetMgr::minMirrorWidget()
{
    m_dock->minMirrorWidget();
}

// --- Assistant and pen

void SharingWidgetMgr::onControlCourseware(CourseWareOP op, CourseWareType type, bool &suc, QString &errorMsg)
{
    m_assistant->onControlCourseware(op, type, suc, errorMsg);
}

void SharingWidgetMgr::onControlCoursewareTurnPage(
    CourseWareOP op, CourseWareType type, int pageNum, bool &suc, QString &errorMsg)
{
    m_assistant->onControlCoursewareTurnPage(op, type, pageNum, suc, errorMsg);
}

void SharingWidgetMgr::onControlPptStep(bool bForward, bool &suc, QString &errorMsg)
{
    m_assistant->onControlPptStep(bForward, suc, errorMsg);
}

void SharingWidgetMgr::onControlPlayer(PlayerOP op, CourseWareType type, bool &suc, QString &errorMsg)
{
    m_assistant->onControlPlayer(op, type, suc, errorMsg);
}

void SharingWidgetMgr::updateToTracker()
{
    m_pen->updateToTracker();
}

// --- Over the windows

void SharingWidgetMgr::showTips(const QString &text, QWidget *parent)
{
    // Falls back on the classroom area and not on this widget, which is hidden outside full screen
    // and would hide the tip too.
    auto *tip = new BalloonTipInRoom(parent ? parent : parentWidget());
    tip->setFixedHeight(32);
    // As plain text, a file name with angle brackets appears as it is and isn't taken for markup.
    tip->setText(text, Qt::PlainText, false);
    tip->show();
    tip->raise();
}
