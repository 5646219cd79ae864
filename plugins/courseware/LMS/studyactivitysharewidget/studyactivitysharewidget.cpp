/*
 * Builds the window, opens it for the class and carries its state between members. On the opening
 * device createStudyActivityAsTool() shows the window and sends a status; elsewhere readTail()
 * parses that status and shows the window when it is the first one. Both ways then run
 * adjustExamShareMode(). The writing and reading methods must keep the same order of fields.
 */
#include "studyactivitysharewidget.h"

#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/windowids.h"
#include "livescreen/goonbutton.h"
#include "LMS/studyactivitysharesender.h"
#include "LMS/studyactivitywidget.h"

#include <KvoBase/aisignals.h>
#include <KvoBase/kvosettings.h>
#include <KvoCoreEngine/statestore.h>
#include <KvoHomework/activitypod.h>
#include <KvoUtils/bizutils.h>
#include <KvoUtils/classroomconfig.h>
#include <KvoUtils/kvoutils.h>

#include <QFile>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

constexpr QSize LargestSize(1280, 720); // reference units
constexpr int ReloadTime = 1000; // ms
constexpr int ReportPause = 100; // ms

QString styleSheetText()
{
    QFile file(QStringLiteral(":/StudyActivity/images/LMS/StudyActivityWidget.qss"));
    // If the style sheet cannot be read, the window opens without it.
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

bool isWhiteBoardSupported()
{
    return KvoSettings::instance()
        ->getBackgroundConfig(QStringLiteral("RoomLMSActivitySupportWhiteBoard"), true)
        .toBool();
}

} // namespace

// Members are initialised in the order of their declaration. m_hasBoard must stay declared before
// m_whiteBoardVisible, and m_contentWidget before m_contentLayout, because the later one reads the
// earlier.
StudyActivityShareWidget::StudyActivityShareWidget(
    QWidget *parent, bool isExam, bool isHomework, bool noWhiteBoard, int widgetType)
    : SharingWidget(isHomework ? StudyActivityHomework : WidgetType(widgetType), FileKey(), parent, false)
    , LMSSubTitleBar(m_titleBar, m_minimizeButton, this)
    , m_hasBoard(!noWhiteBoard && isWhiteBoardSupported())
    , m_isExam(isExam)
    , m_isHomework(isHomework)
    , m_sharePersonClientId(NoClient)
    , m_whiteBoardVisible(m_hasBoard)
    , m_takeBack(newGoOnButton(subTitleBar()))
    , m_contentWidget(new QWidget(this))
    , m_contentLayout(new QVBoxLayout(m_contentWidget))
{
    setWindowOpened(true);
    setStyleSheet(styleSheetText());
    setFocusPolicy(Qt::StrongFocus);
    initUi();

    m_reloadTimer.setSingleShot(true);
    m_reloadTimer.setInterval(ReloadTime);
    connect(&m_reloadTimer, &QTimer::timeout, this, [this] { loadUrl({}); });
    m_reportPause.setSingleShot(true);
    m_reportPause.setInterval(ReportPause);
    // When the pause of 100 ms ends, a report goes out only if a new one has been noted.
    connect(&m_reportPause, &QTimer::timeout, this, [this] {
        if (m_hasNewReport)
            shareReport();
    });
    connect(reloadButton(), &QToolButton::clicked, this, &StudyActivityShareWidget::reloadBtnSlot);
    connect(m_takeBack, &QPushButton::clicked, this, &StudyActivityShareWidget::takeBack);
    connect(&AISignals::instance(), &AISignals::controlLMS, this, &StudyActivityShareWidget::onControlLMS);
}

StudyActivityShareWidget::~StudyActivityShareWidget()
{
    // The kind is const, so this lowers the same counter that the constructor raised.
    setWindowOpened(false);
}

void StudyActivityShareWidget::initUi()
{
    setWindowMargin({0, m_titleBarHeight, 0, 0});
    m_contentLayout->setContentsMargins(0, 0, 0, 0);
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(m_contentWidget);
    setReloadButtonWidth(22);
    setScaleButtonWidth(36);
    m_takeBack->setObjectName(QStringLiteral("takeBack"));
    m_takeBack->hide();
    subTitleBar()->layout()->addWidget(m_takeBack);
    if (m_widgetMgr->isEClassroomMode()) {
        takeTitleIntoFrame(subTitleBar());
        m_controlMaximizedMargins = {20, 0, 20, 0};
    }
}

// One that is replaced lives on for a moment, beside the one that takes its place.
void StudyActivityShareWidget::setWindowOpened(bool opened)
{
    // The counters are shared by all windows of this class. When an exam is replaced, its counter
    // goes from 1 to 2 and back to 1, so the state stays open; a plain flag would be cleared by
    // the old window's destructor.
    const int change = opened ? 1 : -1;
    static int exams = 0, homeworks = 0, activities = 0;
    const auto state = StateStore::instance().getInRoomLMSWindowState();
    if (m_isExam)
        state->setIsExamWindowOpened((exams += change) > 0);
    else if (m_isHomework)
        state->setIsHomeworkWindowOpened((homeworks += change) > 0);
    else
        state->setIsLMSWindowOpened((activities += change) > 0);
}

// --- Kinds

bool StudyActivityShareWidget::isExamWindow() const
{
    return m_isExam || fileId().contains(WindowIds::Exam);
}

QString StudyActivityShareWidget::shareFileId() const
{
    if (m_isExam)
        return WindowIds::Exam;
    if (m_isHomework)
        return WindowIds::Homework;
    return m_widgetType == SubStudyActivity ? WindowIds::SubStudyActivity : WindowIds::StudyActivity;
}

QString StudyActivityShareWidget::shareTitle() const
{
    if (isExamWindow())
        return trId("ID_lmsInRoom_Exam");
    return m_isHomework ? trId("ID_ClusterInfoDisplay_Task") : trId("ID_Course");
}

PageShare StudyActivityShareWidget::shareChannel() const
{
    if (isExamWindow())
        return {17, 4};
    if (m_isHomework)
        return {18, 2};
    return m_widgetType == SubStudyActivity ? PageShare{21, 11} : PageShare{21, 8};
}

// --- Opening

void StudyActivityShareWidget::createStudyActivityAsTool(const QString &url, const QRect &area)
{
    // Owner and address are set first, because the status sent below carries the address.
    m_isOwner = true;
    m_url = url;
    initShareWindow(area);
    sendStatus();
    adjustExamShareMode();
}

void StudyActivityShareWidget::initShareWindow(const QRect &area)
{
    setFileId(shareFileId());
    setFilename({});
    setArea(area);
    generateMinSize(BizUtils::getInRoomLMSWindowMinimalSize().width(), 0);
    m_widgetMgr->showWidgetOnCreate(this);
}

void StudyActivityShareWidget::loadUrl(const QString &url)
{
    if (page())
        page()->loadUrl(url);
}

void StudyActivityShareWidget::applyWindowInfo(const QJsonObject &data)
{
    if (!m_authority)
        return; // the others would keep theirs
    const SubWindowInfo info = KvoUtils::jsonToWindowInfo(data);
    // The size is written as width*height. A part that is absent or no number becomes 0, which
    // makes the size empty and leaves the area alone.
    const QSize size(
        info.size.section(QLatin1Char('*'), 0, 0).toInt(), info.size.section(QLatin1Char('*'), 1, 1).toInt());
    if (!size.isEmpty()) {
        // The minimum is applied last, so it wins over the upper limit. For example, 1600*500 is
        // cut to 1280*500 and then grows wherever the minimum is larger.
        commitArea(QRect(area().topLeft(),
            size.boundedTo(LargestSize).expandedTo(BizUtils::getInRoomLMSWindowMinimalSize())));
        m_widgetMgr->moveSharingWidget(this, false);
    }

    if (info.state.isEmpty())
        return;
    if (info.state == QLatin1String("minimized")) {
        if (!getMinimum())
            onMinimizeTriggered();
        return;
    }
    // The remaining states need the window back from the dock before full screen is considered.
    if (getMinimum())
        m_widgetMgr->clickCoursewareBtn(fileId());
    // Triggered only if the present mode differs from the wanted one; "maximized" leaves a full
    // screen window as it is.
    if (m_widgetMgr->getFullScreen() != (info.state == QLatin1String("maximized")))
        onFullScreenTriggered();
}

// --- Status

StudyActivityShareWidget::PageStatus StudyActivityShareWidget::readPageStatus(StatusReader &status)
{
    // Reads the fields in the order in which writePageStatus() writes them.
    PageStatus page;
    page.url = status.text();
    page.isBoardVisible = status.boolean();
    // A scale out of range is brought to the nearest limit: 50 becomes 100, and 900 becomes 400.
    page.scale = qBound<quint16>(100, status.uint16(), 400);
    return page;
}

void StudyActivityShareWidget::writePageStatus(StatusWriter &status) const
{
    status.text(m_url).boolean(m_whiteBoardVisible).apart().uint16(m_scaleFactor).apart();
}

void StudyActivityShareWidget::writeTail(StatusWriter &status)
{
    m_activity.write(status);
    writePageStatus(status);
    status.uint8(m_sharePersonClientId);
}

bool StudyActivityShareWidget::readTail(StatusReader &status, const Received &received)
{
    const ActivityStatus activity = ActivityStatus::read(status);
    PageStatus page = readPageStatus(status);
    // The client id comes last and may be absent; then the one already known stays.
    const quint8 client = status.atEnd() ? m_sharePersonClientId : status.uint8();
    // Everything was read into local variables so far, so a broken status is refused without
    // changing this window.
    if (!status.ok())
        return false;

    // The former activity is kept for onActivityChanged(), which is told what it was.
    const ActivityStatus before = std::exchange(m_activity, activity);
    m_sharePersonClientId = client;
    // Replaces the visibility that was received with this device's own answer. mayDraw() looks at
    // m_activity, so the new activity must be in place by now.
    page.isBoardVisible = mayDraw();
    applyStatus(page, received);
    onActivityChanged(before);
    return true;
}

void StudyActivityShareWidget::applyStatus(const PageStatus &page, const Received &received)
{
    m_url = page.url;
    m_whiteBoardVisible = page.isBoardVisible;
    m_scaleFactor = page.scale;
    // With the first status there is no window here yet, so it is shown now, in the area the
    // object already has.
    if (received.isFirst) {
        initShareWindow(area());
        m_isOwner = isMine(); // this member is back in the class
    }
    adjustExamShareMode();
    // Asked again after adjustExamShareMode(), as there may be no page of this member's own.
    if (StudyActivityWidget *own = this->page())
        own->tellActivityStatus();
}

// --- Window

void StudyActivityShareWidget::setFilename(QString)
{
    SharingWidget::setFilename(shareTitle()); // in each one's language
}

QString StudyActivityShareWidget::getDockItemId() const
{
    return m_widgetType == StudyActivity ? ClassroomConfig::ButtonInRoomLMS : SharingWidget::getDockItemId();
}

QPixmap StudyActivityShareWidget::captureContent()
{
    return m_contentWidget->grab();
}
