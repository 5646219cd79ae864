/*
 * Shows a video in class: it builds the picture area and the bar, picks the address to play and
 * exchanges the video's state with the other members. A local opening runs through openVideo,
 * which stores the source, shows the window and loads the player by way of the base class. A
 * window opened by another member gets the same data through readTail, whose first message opens
 * it. Both ways must fill m_source before open, and writeTail and readTail must agree on the order
 * of the fields.
 */
#include "mediavideoshowwidget.h"

#include "common/barfit.h"
#include "common/classtrack.h"
#include "common/kvowidgetshadowradiusmgr.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/webserver.h"
#include "coursewarefiledetail/filedetail.h"
#include "mediacontrols.h"
#include "qvolumetoolbutton.h"
#include "sharingwidgetmgr/windowfactory.h"
#include "videoarea.h"

#include <KvoBase/kvosettings.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <KvoWidgets/kvorestartobscurationwidget.h>
#include <LinkEngine/newfeature.h>

#include <QDebug>
#include <QEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QSlider>

namespace {

constexpr int SmallestWidth = 456; // reference units
constexpr int BarHeight = 24;
constexpr int ClassroomBarHeight = 48;
constexpr int MaximisedBarWidth = 498;
// Sent in open and cleared in the destructor under the same condition, so the two have to be
// changed together.
const QString NewFeatureKey = QStringLiteral("openPM3U8");

// The variable exists for its initialiser, which registers the window kind at program start. Such
// a window begins with an empty key, and its paths arrive with the first status in readTail.
const bool registered = WindowFactory::add(
    SharingWidget::Video, {"mp4", WindowKind::Media}, [](const WindowFactory::Received &window) {
        return new MediaVideoShowWidget(FileKey(), window.parent());
    });

} // namespace

MediaVideoShowWidget::MediaVideoShowWidget(FileKey key, QWidget *parent)
    : MediaWindowBase(Video, key, parent, false)
    , m_videoWidget(new VideoArea(m_player, this))
{
    // Resizes of the picture and of the bar are both handled in eventFilter.
    m_videoWidget->installEventFilter(this);
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(m_videoWidget, 1);
    initControlWidget();
    if (m_widgetMgr->isEClassroomMode()) {
        // For others, and outside the electronic classroom, the overlay stays null, so each use of
        // it is guarded.
        if (m_isTeacher || m_isTeacherAssistant)
            initRestartOverlay();
        showGestureGuide(KvoGestureGuideWidget::Video);
    }

    // While the slider is held only this player follows. The others are told once it is let go,
    // through onSliderReleased in the base class.
    connect(m_controls, &MediaControls::positionMoved, this, [this](int pos) { onStartSeek(pos, false); });
    connect(m_player, &KvoAVPlayer::started, this, &MediaVideoShowWidget::onStarted);
    explainPen(m_videoWidget);
}

MediaVideoShowWidget::~MediaVideoShowWidget()
{
    qInfo() << "destruct av video show widget:" << this;
    if (!m_source.m3u8Info.fileUrl.isEmpty() && isMyOpen())
        NewFeature::getInstance()->clearNewFeatureNotice(NewFeatureKey);
}

// --- Bar

void MediaVideoShowWidget::initControlWidget()
{
    m_videoControlWidget = new QWidget(this);
    m_videoControlWidget->setObjectName(QStringLiteral("videoControlWidget"));
    m_videoControlWidget->installEventFilter(this);
    KvoWidgetShadowRadiusMgr::instance()->setWidgetBackground(
        m_videoControlWidget, QStringLiteral("#FF2F2F2F"), true);

    auto *controlRowLayout = new QHBoxLayout(m_videoControlWidget);
    controlRowLayout->setContentsMargins(12, 0, 12, 0);
    controlRowLayout->setSpacing(8);
    controlRowLayout->addWidget(m_controls->playButton());
    controlRowLayout->addWidget(m_controls->positionSlider());
    controlRowLayout->addWidget(m_controls->timeText());
    controlRowLayout->addWidget(m_controls->volumeButton());
    controlRowLayout->addWidget(m_controls->repeatButton());
    if (m_widgetMgr->isEClassroomMode()) {
        takeBarIntoClassroomFrame();
    } else {
        m_videoControlWidget->setFixedHeight(BarHeight);
        m_containerLayout->addWidget(m_videoControlWidget);
    }
    setHeightOfBars(m_titleBarHeight + BarHeight);
}

// Has to run after the other controls are in the row, so that the divider comes last. The drag
// area gets the bar's height, as both stand in the same frame.
void MediaVideoShowWidget::takeBarIntoClassroomFrame()
{
    m_dividerLabel = createDividerLabel(m_videoControlWidget);
    m_videoControlWidget->layout()->addWidget(m_dividerLabel);
    m_videoControlWidget->setFixedHeight(ClassroomBarHeight);
    takeControlsIntoFrame(m_videoControlWidget);
    KvoWidgetShadowRadiusMgr::instance()->setWidgetFixedHeight(m_dragWidget, ClassroomBarHeight);
}

// Runs when the bar is resized and when the base class finds that the offer to repeat has changed.
// The repeat button takes part according to that offer, the other two unconditionally.
void MediaVideoShowWidget::fitControls()
{
    fitBar(m_videoControlWidget->layout(),
        {{m_controls->volumeButton(), true}, {m_controls->repeatButton(), isRepeatOffered()},
            {m_controls->timeText(), true}});
}

void MediaVideoShowWidget::setMaximum(bool maximum)
{
    if (m_widgetMgr->isEClassroomMode()) {
        m_dividerLabel->setVisible(!maximum);
        // Equal minimum and maximum fix the bar at 498 when maximised; 0 and QWIDGETSIZE_MAX
        // release it again.
        m_videoControlWidget->setMinimumWidth(maximum ? MaximisedBarWidth : 0);
        m_videoControlWidget->setMaximumWidth(maximum ? MaximisedBarWidth : QWIDGETSIZE_MAX);
    }
    MediaWindowBase::setMaximum(maximum);
    if (m_restartOverlay)
        m_restartOverlay->updateButtonSize(maximum);
}

// Teachers and assistants may operate before the file has loaded, and their wish then goes out to
// the class. Anyone else needs both authority and a loaded file.
bool MediaVideoShowWidget::mayOperate() const
{
    return m_isTeacher || m_isTeacherAssistant || (getAuthority() && hasLoaded());
}

// --- Opening

void MediaVideoShowWidget::openVideo(const QString &fileId, const QString &fileName, const QString &mediaPath,
    QRect area, const QString &thumbnailPath, const QString &m3u8Path, const M3u8Info &m3u8Info)
{
    setFileId(fileId);
    setFilename(fileName);
    m_mediaPath = mediaPath;
    // Set before open, which reads the picture's path and the stream's address, and before
    // preparePlay, which asks getPlayUrl.
    m_source = {thumbnailPath, m3u8Path, m3u8Info};
    open(area);
    preparePlay();
}

// Shows the window without starting the player: openVideo goes on with preparePlay, readTail with
// follow.
void MediaVideoShowWidget::open(QRect area)
{
    generateMinSize(SmallestWidth, 0);
    setArea(correctMinSize(area));
    if (!m_source.m3u8Info.fileUrl.isEmpty() && isMyOpen())
        NewFeature::getInstance()->sendNewFeatureNotice(NewFeatureKey);
    m_videoWidget->downloadPreviewImage(QUrl::fromUserInput(onWebServer(m_source.thumbnailPath)));
    m_widgetMgr->showWidgetOnCreate(this);
}

// An encrypted stream comes first, then the plain stream if the setting "m3u8First" allows it,
// else the file itself. preparePlay calls this before it hands the file to the player, so the
// crypto settings are in place by then.
QUrl MediaVideoShowWidget::getPlayUrl()
{
    const M3u8Info &access = m_source.m3u8Info;
    const bool isEncrypted = !access.fileUrl.isEmpty();
    // Set to false as well, or a player used for an encrypted stream before would keep that mode
    // for a plain file.
    m_player->setCryptoMode(isEncrypted);
    QString path = m_mediaPath;
    if (isEncrypted) {
        m_player->setCryptoHlsParam(access.privateKey, access.token, access.auth);
        path = access.fileUrl;
        // Sizes only, and below the address without its queries: neither key nor token belongs in
        // the log.
        qInfo() << "getPlayUrl pkSize" << access.privateKey.size() << access.token.size();
    } else if (m_source.m3u8Path.size() > 1
        && KvoSettings::instance()->getLocalThenNet(QStringLiteral("m3u8First"), true).toBool()) {
        path = m_source.m3u8Path;
    }
    const QString url = onWebServer(path);
    qInfo() << "getPlayUrl" << withoutQueries(url);
    return QUrl::fromUserInput(url);
}

// --- Picture

void MediaVideoShowWidget::showState(emPlayState state)
{
    // The clock starts with the first PlayPlaying. The check for isValid keeps a pause and resume
    // before the first picture from starting it anew, which would shorten the measured time.
    if (state == PlayPlaying && m_firstStartPending && !m_playRequestTime.isValid())
        m_playRequestTime.start();
    if (m_restartOverlay)
        m_restartOverlay->setVisible(state == PlayStopped);
}

void MediaVideoShowWidget::showError(const KVOAVPlayerError &error)
{
    // Both values go in with one call, so a "%1" within the decoder's text isn't taken for a
    // placeholder.
    m_videoWidget->showError(trId("ID_mediavideoshow_ErrorWithTwoParameter")
                                 .arg(QString::number(error.error()), error.decoderErrorString()));
}

void MediaVideoShowWidget::initRestartOverlay()
{
    m_restartOverlay = new KvoRestartObscurationWidget(m_videoWidget);
    m_restartOverlay->hide();
    // The overlay is visible in the stopped state, where onTogglePlay takes its branch that starts
    // the player.
    connect(m_restartOverlay, &KvoRestartObscurationWidget::restart, this, [this] {
        trackOperation(QStringLiteral("重播"));
        onTogglePlay();
    });
    connect(m_restartOverlay, &KvoRestartObscurationWidget::closeWidget, this, [this] {
        trackOperation(QStringLiteral("关闭"));
        onCloseTriggered();
    });
}

// The picture is fitted again from the video's original size, not from its last shown size. The
// event is passed on in each case, since the base class filters too.
bool MediaVideoShowWidget::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == m_videoWidget && event->type() == QEvent::Resize)
        m_videoWidget->setVideoSize(m_originalSize);
    if (watched == m_videoControlWidget && event->type() == QEvent::Resize)
        fitControls();
    return MediaWindowBase::eventFilter(watched, event);
}

void MediaVideoShowWidget::onStarted()
{
    // The flag is taken down even when no time was measured, so a later start is never reported as
    // the first one.
    if (!std::exchange(m_firstStartPending, false) || !m_playRequestTime.isValid())
        return;
    trackInClass(QStringLiteral("CloudFileOperation"),
        {{QStringLiteral("Fframe_loading_timeInterval"), m_playRequestTime.elapsed() / 1000.0},
            {QStringLiteral("file_type"), QStringLiteral("视频课件")},
            {QStringLiteral("file_name"), filename()}, {QStringLiteral("file_id"), fileId()}});
}

// --- Keeping in step

void MediaVideoShowWidget::writeTail(StatusWriter &status)
{
    writePlayer(status);
    status.text(m_source.thumbnailPath)
        .apart()
        .int32(repeat())
        .apart()
        .text(m_source.m3u8Path)
        .text(m_source.m3u8Info.fileUrl)
        .bytes(m_source.m3u8Info.privateKey)
        .bytes(m_source.m3u8Info.token);
    qInfo() << "saveStatusToByteArray pkSize" << m_source.m3u8Info.privateKey.size();
    qInfo() << "saveStatusToByteArray tokenSize" << m_source.m3u8Info.token.size();
}

// Older members end after any of the fields behind those of the player.
bool MediaVideoShowWidget::readTail(StatusReader &status, const Received &received)
{
    // Everything is read into local copies, so a message that turns out broken leaves the window
    // as it was. Fields that an older member doesn't send keep their present values: if a message
    // ends after the picture's path, repeat count and stream stay unchanged.
    const PlayerStatus player(status);
    Source source = m_source;
    int repeat = this->repeat();
    if (!status.atEnd())
        source.thumbnailPath = status.text();
    if (!status.atEnd())
        repeat = status.int32();
    if (!status.atEnd())
        source.m3u8Path = status.text();
    if (!status.atEnd())
        source.m3u8Info.fileUrl = status.text();
    if (!status.atEnd())
        source.m3u8Info.privateKey = status.bytes();
    if (!status.atEnd())
        source.m3u8Info.token = status.bytes();
    // -1 repeats without end and is the lowest count allowed; -2 is refused.
    if (!status.ok() || !player.isPlausible() || repeat < -1)
        return false;

    // Compared before m_mediaPath is overwritten, as follow needs to know whether the file has
    // changed.
    const bool isOther = player.mediaPath != m_mediaPath;
    // A picture's path that is already known wins over the received one.
    if (!m_source.thumbnailPath.isEmpty())
        source.thumbnailPath = m_source.thumbnailPath;
    m_mediaPath = player.mediaPath;
    m_source = source;
    qInfo() << "restoreStatusFromByteArray pkSize" << source.m3u8Info.privateKey.size();
    qInfo() << "restoreStatusFromByteArray tokenSize" << source.m3u8Info.token.size();
    followRepeat(repeat, received.isFirst);
    // The first message also creates the visible window; m_source is already set, as open needs
    // it. follow comes last, when paths and repeat count are in place.
    if (received.isFirst)
        open(area());
    follow(player, isOther, received.facts.age);
    return true;
}
