/*
 * One window with two roles: the owner has a sender with the real page and puts its address and
 * scale into the status, the others have a receiver and follow that status. The role is chosen
 * once, in openAsOwner or at the first status received, and in both cases after
 * initResourceWindow. From then on m_sender tells the roles apart: where it is null, zooming,
 * reloading and masking touch no page and the scale is the one last received.
 */
#include "resourcesharewindow.h"

#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "examimages.h"
#include "lmspages.h"
#include "resourcesharepages.h"
#include "studyactivitywebsharewidget.h"

#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>

#include <QToolButton>
#include <QVBoxLayout>

#include <utility>

namespace {

constexpr int SmallestWidth = 600; // reference units
constexpr auto PictureWindows = {WindowIds::ExamImage, WindowIds::OwnExamImage, WindowIds::SingleExamImage};

} // namespace

// SharingWidget has to stay the first base: its title bar and minimize button are handed to
// LMSSubTitleBar, which is built after it.
ResourceShareWindow::ResourceShareWindow(const Kind &kind, QWidget *parent)
    : SharingWidget(kind.type, FileKey(), parent, false)
    , LMSSubTitleBar(m_titleBar, m_minimizeButton, this)
    , m_kind(kind)
    , m_contentLayout(new QVBoxLayout)
{
    setFocusPolicy(Qt::ClickFocus);
    setWindowMargin({0, m_titleBarHeight, 0, 0});
    m_contentLayout->setContentsMargins(0, 0, 0, 0);
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addLayout(m_contentLayout, 1);

    const bool isElectronic = m_widgetMgr->isEClassroomMode();
    setScaleButtonWidth(42);
    setReloadButtonWidth(isElectronic ? 32 : 22);
    connect(reloadButton(), &QToolButton::clicked, this, &ResourceShareWindow::reloadBtnSlot);
    if (isElectronic) {
        takeTitleIntoFrame(subTitleBar());
        m_controlMaximizedMargins = {20, 0, 20, 0};
    }
}

// --- Opening

void ResourceShareWindow::openAsOwner(const QString &name, const QString &url, const QRect &area)
{
    m_url = url;
    initResourceWindow(name, area);
    // The status goes out before the page is there, with the scale still at 100. The
    // updateControls at the end of switchRole sets the scale with a pod that says true, so it
    // sends no second one.
    sendStatus();
    switchRole();
}

void ResourceShareWindow::initResourceWindow(const QString &name, const QRect &area)
{
    setFileId(m_kind.fileId);
    setFilename(name);
    setArea(area);
    generateMinSize(SmallestWidth, 0);
    m_widgetMgr->showWidgetOnCreate(this);
}

// --- Whose page shows

bool ResourceShareWindow::isOwner() const
{
    // With isOnOneDevice only the device that opened the window owns the page. A test has false
    // there, so each device of the opener loads a page of its own.
    return isMyOpen() && (isMyClient() || !m_kind.isOnOneDevice);
}

void ResourceShareWindow::switchRole()
{
    if (isOwner())
        showOwnPage();
    else
        watchOwner();
    updateControls();
}

void ResourceShareWindow::showOwnPage()
{
    auto *page = new StudyActivityWebShareWidget(this);
    m_sender = new ResourceShareSender(m_kind.share, page, this);
    m_contentLayout->addWidget(m_sender);
    connect(
        m_sender, &ResourceShareSender::signalMaskClicked, this, &ResourceShareWindow::disabledClickedNotice);
    connect(page, &ExamWidget::signalOpenExamImageEditor, this, &ResourceShareWindow::openPictures);
    if (m_kind.opensLinks) {
        connect(page, &ExamWidget::signalOpenUrlInClassroom, this,
            [this](const QString &url) { emit signalOpenUrlInClassroom(LmsPages::address(url), false); });
    }
    page->setClassroomScale(m_widgetMgr->scaleRatio());
    setFocusProxy(page->getWebView());
    // Loading comes last, when the signals are connected and the classroom's scale is set.
    m_sender->load(m_url);
}

void ResourceShareWindow::watchOwner()
{
    auto *receiver = new ResourceShareReceiver(m_kind.share, this);
    m_contentLayout->addWidget(receiver);
    connect(receiver, &ResourceShareReceiver::signalMaskClicked, this, [this] {
        // The notice is asked for first, so it can come also to a member without authority; the
        // tip needs both its false and the authority.
        if (!isNoticeExamImageEditor(false) && getAuthority())
            showTip(trId("ID_SharingWidget_OnlyWatched"));
    });
    receiver->setSharePerson(m_openerUid, m_createClientID, Model::getInstance()->getClientID());
}

// --- Status

void ResourceShareWindow::writeTail(StatusWriter &status)
{
    status.text(m_url).uint16(m_scalePercent);
}

bool ResourceShareWindow::readTail(StatusReader &status, const Received &received)
{
    const QString url = status.text();
    // The scale takes two bytes. With none or one left after the address the present scale stays,
    // so a status that ends early is still accepted.
    const quint16 scale
        = status.rest().size() < int(sizeof m_scalePercent) ? m_scalePercent : status.uint16();
    // Nothing has been stored up to here, so a broken status leaves address and scale as they
    // were.
    if (!status.ok())
        return false;

    // Another device of the opener can have a sender too, where isOnOneDevice is false; it goes on
    // and stores the values.
    if (m_sender && isMyClient())
        return true; // nobody knows it better
    m_url = url;
    m_scalePercent = scale;
    // Only the first status sets up the window and chooses the role. Name and area are there
    // already and are passed through the same setup as in openAsOwner.
    if (received.isFirst) {
        initResourceWindow(filename(), area());
        switchRole();
    }
    return true;
}

// --- Controls

int ResourceShareWindow::shareScale(int percent)
{
    // Kept is what the page has answered, not what was asked for. It must fit into 16 bits, as the
    // status carries it so.
    m_scalePercent = quint16(percent);
    sendStatus();
    return percent;
}

int ResourceShareWindow::zoomIn()
{
    return m_sender ? shareScale(m_sender->page()->zoomInWebPage()) : m_scalePercent;
}

int ResourceShareWindow::zoomOut()
{
    return m_sender ? shareScale(m_sender->page()->zoomOutWebPage()) : m_scalePercent;
}

// The pod's second value decides whether the class hears of the change. With (125, true), as
// updateControls gives it, the page is set to 125 and its answer is only stored; with (125, false)
// the answer also goes out by shareScale. Where the page is watched the pod is ignored and the
// known percent returned.
int ResourceShareWindow::setScaleFactor(QSharedPointer<OpaqueCommonPod> pod)
{
    if (!m_sender)
        return m_scalePercent;
    const int percent = m_sender->page()->setWebpageScaleFactor(pod);
    if (!pod->second().toBool())
        return shareScale(percent);
    m_scalePercent = quint16(percent);
    return percent;
}

void ResourceShareWindow::onClassroomSizeChanged()
{
    if (m_sender)
        m_sender->page()->setClassroomScale(m_widgetMgr->scaleRatio());
}

void ResourceShareWindow::updateControls()
{
    setReloadVisible(canMeUseWebPageReloadBtn());
    setScaleVisible(canMeUseScaleWebPage());
    if (canMeUseScaleWebPage())
        showScalePercent(setScaleFactor(QSharedPointer<OpaqueCommonPod>::create(int(m_scalePercent), true)));
}

void ResourceShareWindow::reloadBtnSlot()
{
    restReloadButton();
    if (m_sender)
        m_sender->load(m_url);
}

// --- Windows with pictures of the page

// A page that names no pictures gets no window. An editor that still saves another page's comes to this one
// later; then the mask is there already.
void ResourceShareWindow::openPictures(const QString &data, bool isEdit)
{
    // Whoever receives the signal may delete this window, so no member is touched before the guard
    // was asked.
    const QPointer<ResourceShareWindow> guard(this);
    emit signalOpenExamImageEditor(data, isEdit);
    if (!guard)
        return;
    // An editor counts when it names this window's file id as its requester, or nobody. One that
    // names another page leaves the mask off here.
    const bool isOpen = std::any_of(PictureWindows.begin(), PictureWindows.end(), [this](QLatin1String id) {
        const SharingWidget *window = m_widgetMgr->getSharingWidget(id);
        return window && (window->requester().isEmpty() || window->requester() == fileId());
    });
    if (isOpen && m_sender)
        m_sender->setMaskVisible(true);
}

void ResourceShareWindow::enableMasKShow(bool enable, QSharedPointer<OpaqueCommonPod>)
{
    if (m_sender)
        m_sender->setMaskVisible(enable);
}

bool ResourceShareWindow::refreshImageArray(QJsonObject report, QSharedPointer<OpaqueCommonPod> pod)
{
    // The pod may be null, which gives the page an empty string. Without a page of its own the
    // window answers false.
    return m_sender
        && m_sender->page()->refreshImageArray(report, pod ? pod->second().toString() : QString());
}

bool ResourceShareWindow::isNoticeExamImageEditor(bool isFromBuffer)
{
    return ExamImages::notice(m_widgetMgr, PictureWindows, isFromBuffer);
}

void ResourceShareWindow::disabledClickedNotice()
{
    isNoticeExamImageEditor(false);
}

// --- Closing

bool ResourceShareWindow::isLeader() const
{
    const QPointer<Model> model = Model::getInstance();
    return isOwner() || (model && model->isGroupLeader(0));
}

void ResourceShareWindow::tellWhyItStays()
{
    ThemeMessageBox<0>::warning(this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning),
        trId("ID_ExamResourceShare_OnlyTeacherOrOwnerCanClose"));
}

bool ResourceShareWindow::mustStay()
{
    makeCloseTriggeredRetValue(false);
    // The base is asked first, so no notice about the editors comes when it holds the window
    // already. Editors hold it only for the owner, since only he has a page that waits for their
    // pictures.
    return SharingWidget::mustStay() || (isOwner() && isNoticeExamImageEditor(false));
}

// The editors have closed just before: their pictures may still be on the way to the page.
void ResourceShareWindow::keepWork()
{
    // m_sender is null before the page is handed over, so whatever is called during or after that
    // leaves the page alone.
    if (m_sender)
        std::exchange(m_sender, nullptr)->page()->outliveWindow(window());
}
