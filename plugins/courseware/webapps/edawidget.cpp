#include "edawidget.h"

#include "common/pagespinner.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/webserver.h"
#include "coursewarewebbridge.h"
#include "openingarea.h"
#include "pagefailures.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoTouchSupport/kvogesture.h>
#include <KvoUtils/filedownloader.h>
#include <KvoWidgets/errorwidget.h>
#include <LinkEngine/model.h>

#include <QDateTime>
#include <QHBoxLayout>
#include <QSet>
#include <QStackedWidget>
#include <QToolButton>

#include <algorithm>

namespace {

constexpr QSize UsualSize(600, 400); // reference units
constexpr QSize LayoutButtonSize(32, 40);
constexpr int LettingGoMs = 2000;
constexpr int SendAgainMs = 100;

const char *iconOf(const QString &fileName, const QString &)
{
    if (fileName.contains(QLatin1String("pgn")) || fileName.contains(QLatin1String("fen")))
        return "go";
    return fileName.contains(QLatin1String("sgf")) ? "weiqi" : "KVO";
}

const bool registered = WindowFactory::add(SharingWidget::Eda, {iconOf, WindowKind::Document},
    [](const WindowFactory::Received &window) { return new EdaWidget(FileKey(), window.parent()); });

// A page may cut its texts in the middle of a letter, which doesn't travel.
QString asSent(const QString &text)
{
    return StatusReader(StatusWriter().text(text).data()).text();
}

} // namespace

EdaWidget::EdaWidget(FileKey key, QWidget *parent)
    : PageWindow(Eda, key, parent)
    , m_stack(new QStackedWidget(this))
    , m_webView(new KvoWebView(this, true, true, false, false, 60))
    , m_errorWidget(new ErrorWidget(this))
    , m_bridge(new CoursewareWebBridge(m_webView, this))
    , m_paletteNews(m_webView->webPage())
    , m_stepNews(m_webView->webPage())
    , m_clearingNews(m_webView->webPage())
{
    setPage(m_webView);
    m_webView->registerObject(m_bridge, QStringLiteral("zembraApp"));
    m_webView->setAcceptDrops(true);
    m_webView->webPage()->followEntries(QCefWebPage::NoEntries);
    KvoGesture::grab(m_webView, KvoGesture::DrawnTogether);
    reportPageFailures(m_webView, this);
    shadeFloatingTitle();

    m_stack->addWidget(m_webView);
    m_stack->addWidget(m_errorWidget);
    connect(m_errorWidget, &ErrorWidget::signalReloadClicked, this, &EdaWidget::loadFile);
    m_containerLayout->addWidget(m_titleBar);
    if (m_controlWidget)
        setUpClassroomBar();
    m_containerLayout->addWidget(m_stack);

    m_sendingAgain.setSingleShot(true);
    connect(&m_sendingAgain, &QTimer::timeout, this, &EdaWidget::sendWaiting);
    if (const auto model = Model::getInstance())
        connect(model, &Model::footpathCleared, this, &EdaWidget::onChannelCleared);
}

void EdaWidget::setUpClassroomBar()
{
    m_layoutButton = new QToolButton(this);
    m_layoutButton->setObjectName(QStringLiteral("layoutButton"));
    m_layoutButton->setFixedSize(LayoutButtonSize);
    m_layoutButton->setStyleSheet(QStringLiteral(
        "QToolButton{padding-top:4px;padding-bottom:4px;background-color:transparent;border:0px;"
        "image:url(:/PptShowWidget/images/PptShowWidget/left_layout.svg);}"
        "QToolButton:hover {image:url(:/PptShowWidget/images/PptShowWidget/left_layout_hover.svg);}"));
    connect(m_layoutButton, &QToolButton::clicked, this, [this] { mirrorFrameBar(); });

    auto *bar = new QHBoxLayout;
    bar->setContentsMargins(0, 0, 0, 0);
    bar->setSpacing(0);
    bar->addSpacing(10);
    bar->addWidget(m_layoutButton);
    bar->addStretch();
    takeBarIntoFrame(bar);
}

// --- Opening

void EdaWidget::openCourseware(const QString &fileId, const QString &fileName, QRect area,
    const QString &appUrl, const QString &fileUrl, const QString &sizes, bool generatesData)
{
    setFileId(fileId);
    setFilename(fileName);
    m_appUrl = appUrl;
    m_fileUrl = fileUrl;
    m_sizeString = sizes;
    m_generateDataOnLoad = generatesData;

    const QVector<QSize> known = splitSize(sizes);
    if (known.size() > 1) {
        setOriginalSize(known[0]);
        setWidgetMinimumSize(known[1]);
    }
    if (!area.size().isValid())
        area = openingArea(area.topLeft(), known.value(0, UsualSize));
    setArea(area);

    spinUntilLoaded(m_webView);
    if (m_fileUrl.isEmpty())
        loadApp();
    else
        loadFile();
    m_widgetMgr->showWidgetOnCreate(this);
}

void EdaWidget::loadFile()
{
    const auto onData = [this](const QByteArray &data) {
        m_fileContent
            = QString::fromUtf8(data.constData(), int(qstrnlen(data.constData(), uint(data.size()))));
        m_stack->setCurrentWidget(m_webView);
        loadApp();
    };
    const auto onError = [this](int, const QString &text) {
        m_errorWidget->setErrorHintWithAutoReload(text);
        m_stack->setCurrentWidget(m_errorWidget);
    };
    FileDownloader::fetch(onWebServer(m_fileUrl), this, onData, onError);
}

void EdaWidget::loadApp()
{
    m_webView->load(QUrl(onWebServer(m_appUrl)), QString());
}

// First the whole state, then the steps since, in order: those that came before the page was ready, and all
// that the channel has kept.
void EdaWidget::loadFinish()
{
    m_pageLoaded = true;
    if (!m_paletteStatus.isEmpty())
        setPaletteStatus(m_paletteStatus);
    for (const QString &status : qAsConst(m_footpathHistory))
        setFootpathStatus(status);
    if (m_generateDataOnLoad)
        makeFirstData();
    m_widgetMgr->registerFootpath(getMoleName(MOLE::Footpath));
    sendWaiting();
}

// A member without authority by now would have it alone. What is said without a connection comes later.
void EdaWidget::makeFirstData()
{
    if (!m_paletteStatus.isEmpty() || !m_footpathHistory.isEmpty())
        return; // the class would lose what it has
    m_generatesOnceHeard = lacksAuthority();
    if (!m_generatesOnceHeard)
        emit m_bridge->nativeAppDataGen();
}

// --- From the page to the class

bool EdaWidget::mayTravel(const QString &status)
{
    if (!SendLimit::isTooLong(status))
        return true;
    showTip(trId("ID_WebApp_TooLong"));
    return false;
}

// What comes faster than the class takes it goes out together, and nothing is left out.
void EdaWidget::sendWaiting()
{
    const bool haveSteps = m_pageLoaded && !m_outgoingFootpaths.isEmpty(); // else they go with the first ones
    if (m_waitingPalette == NoPalette && !haveSteps)
        return;
    const bool isLast = isLettingGo();
    if (!isLast && !m_sendLimit.accepts(QDateTime::currentMSecsSinceEpoch())) {
        m_sendingAgain.start(SendAgainMs);
        return;
    }
    const auto palette = std::exchange(m_waitingPalette, NoPalette);
    if (palette != NoPalette && isLast)
        sendLastWords(MOLE::Palette);
    else if (palette != NoPalette)
        sendSharingInfo(MOLE::Palette, palette == PaletteWaitsToComeBack);
    if (haveSteps && isLast)
        sendLastWords(MOLE::Footpath);
    else if (haveSteps)
        sendSharingInfo(MOLE::Footpath, true);
}

// What comes too late even for that the class gives back, and the page goes on without it.
bool EdaWidget::isLettingGo() const
{
    return !m_authority && !m_isLettingGo.hasExpired();
}

void EdaWidget::sendPalette(const QString &status, bool sendBack)
{
    if (m_paletteNews.areUnheard() || !mayTravel(status))
        return;
    if (m_fileUrl.isEmpty() && m_paletteStatus.isEmpty())
        m_firstPalette = status;
    m_paletteStatus = status;
    m_isPaletteUnheard = !isHeard();
    m_waitingPalette = sendBack ? PaletteWaitsToComeBack : PaletteWaits;
    sendWaiting();
}

void EdaWidget::sendFootpath(const QString &status, bool sendBack)
{
    if (!mayTravel(status))
        return;
    m_outgoingFootpaths.append({asSent(status), sendBack}); // to be known when it is back
    m_hasSteps = !status.isEmpty();
    sendWaiting();
    // The class has it after all that the page is still to hear. So the page hears of it again, behind that.
    const bool isOvertaken = status.isEmpty() ? m_stepNews.areUnheard() : m_clearingNews.areUnheard();
    if (isOvertaken && !sendBack)
        setFootpathStatus(status);
}

void EdaWidget::clearFootpath(bool sendBack)
{
    m_footpathHistory.clear();
    sendFootpath(QString(), sendBack); // an empty step clears the pages that get it
}

bool EdaWidget::hasUnkeptWork() const
{
    return m_hasSteps || m_paletteStatus != m_firstPalette;
}

void EdaWidget::writeTail(StatusWriter &status)
{
    status.text(m_appUrl).text(m_fileUrl).text(m_paletteStatus).text(m_sizeString);
}

QByteArray EdaWidget::writeEdits(MOLE::MoleType type)
{
    if (type != MOLE::Footpath)
        return QByteArray();
    StatusWriter steps;
    steps.int32(m_outgoingFootpaths.size());
    for (const OwnStep &step : qAsConst(m_outgoingFootpaths))
        steps.text(step.status);
    if (m_authority || isLettingGo()) // else the class gets nothing, and gives nothing back
        m_footpathsOnTheWay += m_outgoingFootpaths;
    m_outgoingFootpaths.clear();
    return steps.data();
}

// --- From the class to the page

bool EdaWidget::readTail(StatusReader &status, const Received &received)
{
    QString appUrl = m_appUrl, fileUrl = m_fileUrl, palette = m_paletteStatus, sizes = m_sizeString;
    for (QString *value : {&appUrl, &fileUrl, &palette, &sizes}) {
        if (!status.atEnd())
            *value = status.text();
    }
    if (!status.ok() || SendLimit::isTooLong(palette))
        return false;

    // The page has made the first data while the line was broken.
    const bool isAhead = std::exchange(m_isPaletteUnheard, false) && received.isBack && palette.isEmpty();
    const bool isOutdated = m_waitingPalette != NoPalette; // the class gets this page's after it
    if (fileUrl.isEmpty() && m_paletteStatus.isEmpty())
        m_firstPalette = palette;
    if (!isAhead && !isOutdated)
        m_paletteStatus = palette;
    if (received.isFirst) {
        openCourseware(fileId(), filename(), area(), appUrl, fileUrl, sizes, false);
        return true;
    }
    m_appUrl = appUrl;
    m_fileUrl = fileUrl;
    m_sizeString = sizes;
    if (isAhead) {
        sendStatus();
        return true;
    }
    if (isOutdated)
        return true;
    const bool isOwn = received.sourceUid == 0 || received.sourceUid == Model::getLocalUserId();
    if (!isOwn) // else it is what this page wanted back
        m_paletteNews.send();
    setPaletteStatus(m_paletteStatus);
    return true;
}

void EdaWidget::readEdits(const QByteArray &data, quint64 sourceUid, MOLE::MoleType type)
{
    if (type != MOLE::Footpath)
        return;
    StatusReader steps(data);
    for (int count = steps.int32(); count > 0; --count) { // whatever it says: the bytes end it
        const QString status = steps.text();
        if (!steps.ok() || SendLimit::isTooLong(status))
            return;
        m_hasSteps = !status.isEmpty();
        const bool isMine = sourceUid == 0 || sourceUid == Model::getLocalUserId();
        if (!isMine || !takeOwnFootpath(status))
            takeFootpath(status);
    }
}

// False: it comes from another device of this user, or from before this page.
bool EdaWidget::takeOwnFootpath(const QString &status)
{
    if (m_footpathsOnTheWay.isEmpty() || m_footpathsOnTheWay.first().status != status)
        return false;
    const OwnStep step = m_footpathsOnTheWay.takeFirst();
    if (step.isWantedBack)
        setFootpathStatus(status);
    return true;
}

void EdaWidget::takeFootpath(const QString &status)
{
    const auto isClearing = [](const OwnStep &step) { return step.status.isEmpty(); };
    if (std::any_of(m_footpathsOnTheWay.begin(), m_footpathsOnTheWay.end(), isClearing))
        return; // gone for the class, too

    if (status.isEmpty())
        m_footpathHistory.clear(); // nothing before it counts any more
    m_footpathHistory.append(status);
    setFootpathStatus(status);
    if (!status.isEmpty())
        return;
    for (const OwnStep &step : qAsConst(m_footpathsOnTheWay)) // they come after it
        setFootpathStatus(step.status);
}

void EdaWidget::setPaletteStatus(const QString &status)
{
    if (status.isEmpty())
        emit m_bridge->nativeClearPalette();
    else
        emit m_bridge->nativePalette(status);
}

void EdaWidget::setFootpathStatus(const QString &status)
{
    if (!m_pageLoaded)
        return;
    if (!status.isEmpty()) {
        m_stepNews.send([&] { emit m_bridge->nativeFootpath(status); });
        return;
    }
    m_clearingNews.send([this] { emit m_bridge->nativeClearFootpath(); });
}

// Emptied for everybody, or sent again from its beginning.
void EdaWidget::onChannelCleared(const QString &name)
{
    if (name != getMoleName(MOLE::Footpath))
        return;
    m_footpathHistory.clear();
    m_footpathsOnTheWay.clear();
    m_hasSteps = false;
    setFootpathStatus(QString());
}

// --- Authority and closing

void EdaWidget::setAuthority(bool authority)
{
    if (m_layoutButton)
        m_layoutButton->setEnabled(authority);
    const bool loses = m_authority && !authority;
    if (loses)
        m_isLettingGo.setRemainingTime(LettingGoMs);
    SharingWidget::setAuthority(authority);
    if (loses)
        sendWaiting();
    setPageEnabled(authority);
    if (authority && std::exchange(m_generatesOnceHeard, false))
        makeFirstData();
}

void EdaWidget::leaveChannel()
{
    m_widgetMgr->unregisterFootpath(getMoleName(MOLE::Footpath));
}

void EdaWidget::deinit()
{
    sendClosed(MOLE::Footpath); // nothing of it stays for the next time
    leaveChannel();
    SharingWidget::deinit();
}

void EdaWidget::closeEvent(QCloseEvent *event)
{
    leaveChannel();
    SharingWidget::closeEvent(event);
}
