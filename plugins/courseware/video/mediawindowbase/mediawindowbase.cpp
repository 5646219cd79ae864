/*
 * Keeps a player, its controls and the other members of the class in step, for sound and for
 * video. The user's actions enter through onTogglePlay, onStartSeek and onRepeatChanged, which
 * move the local player and send news or a status. The player's reports come back through
 * onStateChanged and onPositionChanged, and the broadcaster's are passed on from there.
 * m_playState holds the state last known or wished for, so that a player still loading can catch
 * up later. Derived classes supply the bar, the address and the reaction to states and errors.
 */
#include "mediawindowbase.h"

#include "common/cloudresourcereload.h"
#include "common/webserver.h"
#include "video/mediacontrols.h"

#include <KvoBase/kvotrack.h>
#include <KvoTouchSupport/kvogesture.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QHBoxLayout>
#include <QLabel>
#include <QSlider>
#include <QToolButton>

namespace {

// As a repeat count; 0 plays once.
constexpr int Endless = -1;

// The sound of a member's further clients would only echo that of the first. New clients see to it
// themselves.
bool isSilentClient()
{
    const auto model = Model::getInstance();
    return model && !model->isClientNew() && model->getClientID() != 0;
}

} // namespace

MediaWindowBase::MediaWindowBase(WidgetType type, const FileKey &key, QWidget *parent, bool compactDragBar)
    : SharingWidget(type, key, parent, compactDragBar)
    , m_player(new KvoAVPlayer(this))
    , m_controls(new MediaControls(
          this, m_widgetMgr->isEClassroomMode() ? MediaControls::LargeClassroom : MediaControls::Classroom))
    , m_statusTimer(new QTimer(this))
{
    setFocusPolicy(Qt::ClickFocus);
    setWindowMargin({0, m_titleBarHeight, 0, 0});
    installEventFilter(this);

    setUsePcmPlayer(true);
    connect(m_player, &KvoAVPlayer::loaded, this, &MediaWindowBase::onLoaded);
    // A duration of 0 is skipped, so the slider keeps the range it had.
    connect(m_player, &KvoAVPlayer::durationChanged, m_controls, [this](qint64 duration) {
        if (duration != 0)
            m_controls->setDuration(duration);
    });
    connect(m_player, &KvoAVPlayer::stateChanged, this, &MediaWindowBase::onStateChanged);
    connect(m_player, &KvoAVPlayer::positionChanged, this, &MediaWindowBase::onPositionChanged);
    // In class the slider returns to the start when playing stops.
    connect(m_player, &KvoAVPlayer::stopped, m_controls, [this] { m_controls->setPosition(0); });
    connect(m_player, &KvoAVPlayer::error, this, &MediaWindowBase::onError);

    initBroadcast();
    initControls();
    initGestures();
    connect(this, &SharingWidget::ResolutionChanged, this, [this](bool isGesture) {
        trackOperation(isGesture ? QStringLiteral("双指缩放") : QStringLiteral("边框缩放"));
    });
}

void MediaWindowBase::initControls()
{
    connect(m_controls, &MediaControls::activated, this, &MediaWindowBase::onActivateWidget);
    connect(m_controls, &MediaControls::playPressed, this, &MediaWindowBase::onTogglePlay);
    connect(m_controls, &MediaControls::positionChosen, this, &MediaWindowBase::onSliderReleased);
    connect(m_controls, &MediaControls::positionGivenUp, this, &MediaWindowBase::catchUp);
    connect(m_controls, &MediaControls::volumeChanged, this, &MediaWindowBase::onVolumeChanged);
    connect(
        m_controls, &MediaControls::volumeChosen, this, [this] { trackOperation(QStringLiteral("音量")); });
    connect(m_controls->repeatButton(), &QToolButton::toggled, this, &MediaWindowBase::onRepeatChanged);
    // During construction a virtual call doesn't reach an override in a derived class, so a bar
    // that isn't built yet isn't touched.
    updateRepeatButtonShow();
}

// --- Loading

void MediaWindowBase::preparePlay()
{
    const int volume = isSilentClient() ? 0 : MediaControls::usualVolume();
    m_controls->setVolume(volume);
    m_player->setVolume(volume);

    m_player->stop();
    m_player->setFile(getPlayUrl().toString());
    m_player->load();
}

QUrl MediaWindowBase::getPlayUrl()
{
    return QUrl::fromUserInput(onWebServer(m_mediaPath));
}

// m_hasLoaded has to be set before updateControls, since mayOperate may depend on it.
void MediaWindowBase::onLoaded()
{
    m_hasLoaded = true;
    m_fileLength = int(m_player->duration());
    m_controls->setDuration(m_player->duration());
    // Play was pressed or the class went on while the file loaded here. The slider is set after
    // catching up, so that it shows the place reached.
    if (m_playState == PlayPlaying)
        catchUp();
    m_controls->setPosition(m_player->position());
    updateControls();
}

void MediaWindowBase::onError(const KVOAVPlayerError &error)
{
    log() << "onError:" << error.error() << "error string:" << error.decoderErrorString();
    CloudResourceFailure failure;
    failure.status = error.error();
    failure.text = error.decoderErrorString();
    failure.loadUrl = m_player->file();
    failure.resourceUrl = m_player->file();
    failure.userFileId = getFileKey().userFileId;
    failure.fileType = getWidgetType() == Video ? QStringLiteral("video") : QStringLiteral("audio");
    reportCloudResourceReload(failure);
    showError(error);
}

// --- Playing

bool MediaWindowBase::playOrPause(bool play)
{
    if (mayOperate() && (m_player->isPlaying() ? m_player->isPaused() == play : play))
        onTogglePlay();
    return mayOperate() || getAuthority(); // it may not have loaded yet
}

// Acts on the local player first and then decides who tells the others. Without a path a stopped
// player has nothing to start, and nothing is sent or tracked.
void MediaWindowBase::onTogglePlay()
{
    emPlayState state = PlayPlaying;
    QString operation = QStringLiteral("播放");
    if (!m_player->isPlaying()) {
        if (m_mediaPath.isEmpty())
            return;
        m_player->play();
    } else {
        const bool resumes = m_player->isPaused();
        state = resumes ? PlayPlaying : PlayPaused;
        if (!resumes || getWidgetType() == Video)
            operation = QStringLiteral("暂停");
        // After a pause the player may still move a little; onPositionChanged then sends the place
        // where it really halted.
        m_isSettling = !resumes;
        m_player->pause(!resumes);
    }
    trackOperation(operation);

    if (isBroadcaster() && m_player->isLoaded())
        return; // he says what his player does once it does it
    // The wished state is set just for the time of sendNews, because the player itself may not be
    // in it yet. Left standing, it would stand in for the real state in later messages.
    m_manualStatus = state;
    sendNews();
    m_manualStatus.reset();
    m_playState = state; // the class doesn't wait while it loads here
}

// manual is true when the others should hear of it, false while the slider is merely dragged. The
// new position is told before the player moves, through m_pendingSeekPos, which is valid only
// during sendNews.
void MediaWindowBase::onStartSeek(qint64 pos, bool manual)
{
    log() << "Seek" << pos;
    // Otherwise the position after this seek would be taken for the late halt of an earlier pause
    // and sent again.
    m_isSettling = false;
    if (manual) {
        m_pendingSeekPos = pos;
        sendNews();
        m_pendingSeekPos.reset();
    }
    // Spares the player a seek to where it already is; the slider is set in either case.
    if (!isPlayingNear(pos))
        m_player->seek(pos);
    m_controls->setPosition(pos);
}

void MediaWindowBase::onSliderReleased(int position)
{
    onStartSeek(position, true);
    trackOperation(QStringLiteral("拖拽进度条"));
}

// The button and the derived class follow each report, but the others are told only if the state
// is new and this client broadcasts. On a failed load the exchange isn't evaluated, so m_playState
// keeps what the class does, and onLoaded can still catch up.
void MediaWindowBase::onStateChanged(emPlayState state)
{
    log() << "onStateChanged" << state;
    const bool hasFailed = state == PlayStopped && !m_player->isLoaded(); // the others' may play on
    const bool isNews
        = !hasFailed && std::exchange(m_playState, state) != state; // else he follows the others
    m_controls->setPlayButtonStyle(state != PlayPlaying);
    showState(state);
    updateBroadcast();
    if (!isNews || !isBroadcaster())
        return;
    // All come to the end by themselves, and somebody may have gone elsewhere by then.
    if (state == PlayStopped)
        repeatStatus();
    else
        sendNews();
}

void MediaWindowBase::onPositionChanged(qint64 position)
{
    const QSlider *slider = m_controls->positionSlider();
    const int step = getWidgetType() == Video ? 500 : 200; // ms
    // Small steps are skipped to spare redrawing: with a video's slider at 1000, a report of 1400
    // changes nothing and 1500 moves it. The absolute difference lets jumps backwards through as
    // well.
    if (qAbs(position - slider->value()) >= step)
        m_controls->setPosition(position);
    if (m_isSettling && m_player->isPaused() && position != m_toldPosition)
        sendStatus(); // it has stopped a little later than the others were told
}

int MediaWindowBase::volume() const
{
    return m_controls->volume();
}

void MediaWindowBase::setVolume(int volume)
{
    m_controls->setVolume(volume);
}

// On a silent client the control moves but the player stays at 0.
void MediaWindowBase::onVolumeChanged(int volume)
{
    if (!isSilentClient())
        m_player->setVolume(volume);
}

// The control keeps its value, from which onBackInClass restores the sound.
void MediaWindowBase::onBasicBreakDown()
{
    m_player->setVolume(0);
}

void MediaWindowBase::onBackInClass()
{
    // Goes through onVolumeChanged, not straight to the player, so a silent client stays silent on
    // its return.
    onVolumeChanged(m_controls->volume());
    SharingWidget::onBackInClass();
}

// --- Repeating

void MediaWindowBase::onRepeatChanged(bool on)
{
    m_repeat = on ? Endless : 0;
    m_player->setRepeat(m_repeat);
    sendStatus(); // the clip may be about to end
    trackOperation(on ? QStringLiteral("打开循环") : QStringLiteral("关闭循环"));
}

void MediaWindowBase::followRepeat(int count, bool isFirst)
{
    // The teacher who broadcasts decides, on one client: two would answer each other without end. It only
    // takes back what it had itself said before.
    if (m_isTeacher && isFirstClientAuthorized() && !isFirst) {
        // Remembers that the others hold a different count from the one kept here; it is cleared
        // when they agree again.
        m_isRepeatIgnored = count != m_repeat;
        return;
    }
    m_repeat = count;
    const auto model = Model::getInstance();
    const bool leadsGroup = model && model->isStudent(0) && model->isGroupLeaderInRoom();
    // A student who leads a group plays once on his own player, while m_repeat and the button
    // still show the count of the class.
    m_player->setRepeat(leadsGroup ? 0 : count);

    // Without the blocker, setChecked would emit toggled and run onRepeatChanged, which would send
    // the received count back as the user's own choice. A count of 3 would also become -1 there.
    const QSignalBlocker quiet(m_controls->repeatButton());
    m_controls->repeatButton()->setChecked(count != 0);
}

// The bar is laid out anew only when the offer changes, as this is called with each setAuthority.
void MediaWindowBase::updateRepeatButtonShow()
{
    const bool isOffered = m_isTeacher && isFirstClientAuthorized();
    if (std::exchange(m_isRepeatOffered, isOffered) != isOffered)
        fitControls();
}

// --- Who may operate

void MediaWindowBase::setAuthority(bool authority)
{
    SharingWidget::setAuthority(authority || !m_sharingEnabled); // nobody else works in what he hears alone
    updateControls();
    updateBroadcast();
    updateRepeatButtonShow();
}

// Called after loading and after a change of authority, the two things that can alter mayOperate.
// For teachers and assistants the look of slider and time is left alone.
void MediaWindowBase::updateControls()
{
    m_controls->setControlsEnabled(mayOperate());
    if (!m_isTeacher && !m_isTeacherAssistant)
        m_controls->setControlsEnabledLook(mayOperate());
}

// --- Frame of the electronic classroom

QLabel *MediaWindowBase::createDividerLabel(QWidget *bar)
{
    auto *divider = new QLabel(bar);
    divider->setFixedSize(1, 18);
    // Qt reads eight digits with the alpha first: 0x29 is 41 of 255, a white of about 16 percent.
    divider->setStyleSheet(QStringLiteral("background-color: #29FFFFFF;"));
    return divider;
}

void MediaWindowBase::takeControlsIntoFrame(QWidget *bar)
{
    auto *layout = new QHBoxLayout;
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(bar);
    takeBarIntoFrame(layout);
}

// --- Gestures

void MediaWindowBase::initGestures()
{
    m_controls->followSwipes(this);
    // A swipe over the window works apart from the controls' enabled state, so authority is asked
    // here. Unlike dragging the slider, each step is told to the others at once.
    connect(m_controls, &MediaControls::positionSwiped, this, [this](int position) {
        if (getAuthority())
            onStartSeek(position, true);
    });
    // The gesture object is shared by all windows, hence the check of the target. Tracking waits
    // for the end of the swipe, which gives one usage event instead of one for each step.
    connect(KvoGesture::instance(), &KvoGesture::swipeFinished, this,
        [this](QObject *target, Qt::Orientation orientation, int distance) {
            if (target == this && orientation == Qt::Horizontal)
                trackOperation(distance > 0 ? QStringLiteral("双指快进") : QStringLiteral("双指快退"));
        });
}

// --- Usage and closing

QMap<QString, QVariant> MediaWindowBase::trackInfo()
{
    return {{QStringLiteral("file_length"), m_controls->positionSlider()->maximum() / 1000}};
}

// The line is written when the returned object is destroyed, at the end of the caller's statement,
// so callers can append to it.
QDebug MediaWindowBase::log() const
{
    return qInfo() << (getWidgetType() == Video ? "MediaVideo:" : "MediaAudio:") << filename();
}

void MediaWindowBase::trackOperation(const QString &operation)
{
    QMap<QString, QVariant> event;
    trackOperationNormalInfo(event);
    event.insert(QStringLiteral("operation_type"), operation);
    KvoTrack::instance()->track(
        getWidgetType() == Video ? QStringLiteral("VideoOperation") : QStringLiteral("RadioOperation"),
        event);
}

void MediaWindowBase::closeEvent(QCloseEvent *event)
{
    // Has to come before stop, whose change of state would otherwise go out as news and could end
    // the playing for the whole class.
    m_canSendStatus = false; // it stops here only
    m_player->stop();
    qInfo() << (getWidgetType() == Video ? "AVVideo close" : "AVAudio close");
    SharingWidget::closeEvent(event);
}
