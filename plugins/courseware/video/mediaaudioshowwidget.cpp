/*
 * Builds the window that plays a sound in class and keeps path, speed, repeat and player state in
 * step with the other members. A local opening comes in through openAudio, a remote one through
 * readTail, which shows the window on the first status and follows the sender's player from then
 * on. Speed changes meet in setSpeed, which tells the player, both speed lists and the button;
 * onSpeedChanged alone sends them on. In the electronic classroom the bar is handed to the frame
 * and rearranged by setMaximum.
 */
#include "mediaaudioshowwidget.h"

#include "common/barfit.h"
#include "common/closenotice.h"
#include "common/kvowidgetshadowradiusmgr.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "coursewarefiledetail/filedetail.h"
#include "hoverpopup.h"
#include "mediacontrols.h"
#include "qspeedandrepeatwidget.h"
#include "qspeedwidget.h"
#include "qvolumetoolbutton.h"
#include "sharingwidget/sharingwidgettool.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoWidgets/kvogestureguidewidget.h>

#include <QDebug>
#include <QEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QSlider>

namespace {

constexpr int SmallestWidth = 352; // reference units
constexpr int NarrowWidth = 456;
constexpr int BarHeight = 46;
constexpr int ClassroomBarHeight = 62;
constexpr int MaximisedBarHeight = 48;
constexpr int MaximisedBarWidth = 400;
constexpr int CenterButtonSize = 70;
constexpr int BelowCenterButton = 60;
const QString BarColor = QStringLiteral("#FF2F2F2F");
const QString Pictures = QStringLiteral(":/MediaWidget/images/MediaWidget/");

// The constant exists for its initialiser, which adds this kind of window to the factory while the
// statics are set up. The creator passes an empty context, so windows made here have sharing
// enabled.
const bool registered = WindowFactory::add(SharingWidget::Audio,
    {"MP3", WindowKind::Media | WindowKind::SwitchesClass}, [](const WindowFactory::Received &window) {
        return new MediaAudioShowWidget(FileKey(), window.parent(), {});
    });

// The state goes behind the type name: ":checked" and "btn-more-checked" give a rule for
// QToolButton:checked with btn-more-checked.svg. An empty state gives the rule for the normal
// look.
QString buttonStyle(const QString &state, const QString &picture)
{
    return QStringLiteral("QToolButton%1 {border: none; image: url(%2%3.svg);}")
        .arg(state, Pictures, picture);
}

} // namespace

MediaAudioShowWidget::MediaAudioShowWidget(
    FileKey key, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context)
    : MediaWindowBase(Audio, key, parent, true)
    , m_speedButton(new QToolButton(this))
    , m_moreButton(new QToolButton(this))
    , m_speedWidget(new QSpeedWidget(this))
    , m_speedAndRepeatWidget(new QSpeedAndRepeatWidget(this))
    , m_centerPlayButton(new QPushButton(this))
    , m_audiobottomWidget(new QWidget(this))
    , m_bottomLayout(new QVBoxLayout(m_audiobottomWidget))
    , m_controlRowLayout(new QHBoxLayout)
{
    qInfo() << "construct av audio show widget:" << this;
    // A missing context counts as false, so such a window is shared.
    m_sharingEnabled = !context || !context->first().toBool();
    m_loadAgain.setSingleShot(true);
    connect(&m_loadAgain, &QTimer::timeout, this, &MediaAudioShowWidget::preparePlay);

    auto *audioWidget = new QWidget(this);
    audioWidget->setObjectName(QStringLiteral("audioWidget"));
    KvoWidgetShadowRadiusMgr::instance()->setWidgetBackground(audioWidget, BarColor, true);
    auto *pictureLabel = new QLabel;
    pictureLabel->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    pictureLabel->setStyleSheet(QStringLiteral("QLabel {margin-left: 19px; margin-right: 19px; "
                                               "image: url(%1AudioFreq-new.svg) repeat-x left center;}")
                                    .arg(Pictures));
    auto *layout = new QVBoxLayout(audioWidget);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(pictureLabel);
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(audioWidget, 1);

    // The control row must be filled before the classroom branch below, which appends its divider
    // and tools to the row's end.
    initControlWidget();
    if (m_widgetMgr->isEClassroomMode()) {
        takeBarIntoClassroomFrame();
    } else {
        layout->addWidget(m_audiobottomWidget);
    }
    initSpeed();
    initCenterPlayButton();
    showGestureGuide(KvoGestureGuideWidget::Audio);
    updateControls();
}

MediaAudioShowWidget::~MediaAudioShowWidget()
{
    qInfo() << "destruct av audio show widget:" << this;
}

// --- Bar

void MediaAudioShowWidget::initControlWidget()
{
    m_speedButton->setObjectName(QStringLiteral("speedButton"));
    m_speedButton->setCheckable(true);
    m_moreButton->setObjectName(QStringLiteral("moreButton"));
    m_moreButton->setCheckable(true);
    m_moreButton->setStyleSheet(buttonStyle(QString(), QStringLiteral("btn-more-normal"))
        + buttonStyle(QStringLiteral(":checked"), QStringLiteral("btn-more-checked")));
    m_controls->setControlButtonSize(m_speedButton);
    m_controls->setControlButtonSize(m_moreButton);

    // Lets eventFilter see the bar's own resizes. In the classroom frame its width can change
    // apart from that of the window.
    m_audiobottomWidget->installEventFilter(this);
    m_audiobottomWidget->setObjectName(QStringLiteral("audiobottomWidget"));
    m_audiobottomWidget->setFixedHeight(BarHeight);
    KvoWidgetShadowRadiusMgr::instance()->setWidgetBackground(m_audiobottomWidget, BarColor, true);
    m_bottomLayout->setContentsMargins(12, 0, 12, 0);
    m_bottomLayout->setSpacing(0);
    m_bottomLayout->addWidget(m_controls->positionSlider());

    m_controlRowLayout->setSpacing(7);
    m_controlRowLayout->addWidget(m_controls->playButton());
    m_controlRowLayout->addWidget(m_controls->timeText());
    m_controlRowLayout->addStretch();
    m_controlRowLayout->addWidget(m_controls->volumeButton());
    m_controlRowLayout->addWidget(m_moreButton);
    m_controlRowLayout->addWidget(m_controls->repeatButton());
    m_controlRowLayout->addWidget(m_speedButton);
    m_bottomLayout->addLayout(m_controlRowLayout);
}

void MediaAudioShowWidget::takeBarIntoClassroomFrame()
{
    // The divider is made only in the electronic classroom and is null elsewhere, so whatever uses
    // it has to check the mode first, as setMaximum does.
    m_dividerLabel = createDividerLabel(m_audiobottomWidget);
    m_controlRowLayout->addWidget(m_dividerLabel);
    m_controlRowLayout->addWidget(m_widgetTool);
    takeControlsIntoFrame(m_audiobottomWidget);
    setBarHeight(ClassroomBarHeight);
}

void MediaAudioShowWidget::setBarHeight(int height)
{
    // All three must exist by now, since none is tested for null. They change together, so that
    // bar, drag area and spacer keep one height.
    for (QWidget *part : {m_audiobottomWidget, m_dragWidget.data(), m_bottomSpacer})
        part->setFixedHeight(height);
}

void MediaAudioShowWidget::initSpeed()
{
    const bool isClassroom = m_widgetMgr->isEClassroomMode();
    auto *speedPopup = new HoverPopup(m_speedButton, m_speedWidget, {isClassroom ? -24 : -36, -170}, this);
    auto *morePopup = new HoverPopup(m_moreButton, m_speedAndRepeatWidget, {-126, -129}, this);
    // In the classroom the speed list opens by a click alone; elsewhere hovering opens it as well.
    if (!isClassroom)
        speedPopup->openOnHover();
    connect(m_speedButton, &QToolButton::pressed, this, &MediaAudioShowWidget::onActivateWidget);
    connect(m_speedButton, &QToolButton::clicked, speedPopup, &HoverPopup::toggle);
    connect(m_moreButton, &QToolButton::clicked, morePopup, &HoverPopup::toggle);

    connect(m_speedWidget, &QSpeedWidget::speedvalueChanged, this, &MediaAudioShowWidget::onSpeedChanged);
    connect(m_speedAndRepeatWidget, &QSpeedAndRepeatWidget::speedvalueChanged, this,
        &MediaAudioShowWidget::onSpeedChanged);
    // The repeat button holds the state. The switch in the list sets it, and its toggled signal
    // sets the switch in return. setChecked emits toggled only on a real change, so this circle
    // comes to rest.
    connect(m_speedAndRepeatWidget, &QSpeedAndRepeatWidget::repeatPlayopen, m_controls->repeatButton(),
        &QToolButton::setChecked);
    connect(m_controls->repeatButton(), &QToolButton::toggled, m_speedAndRepeatWidget,
        &QSpeedAndRepeatWidget::setRepeat);
    setSpeed(m_speed);
}

void MediaAudioShowWidget::initCenterPlayButton()
{
    m_centerPlayButton->setObjectName(QStringLiteral("centerPlayButton"));
    m_centerPlayButton->setStyleSheet(
        QStringLiteral("QPushButton {border: none; background: transparent; image: url(%1center-paly.svg);}")
            .arg(Pictures));
    m_centerPlayButton->hide();
    // The audio widget was created after this button and would otherwise lie over it.
    m_centerPlayButton->raise();
    // click() also emits pressed, the signal MediaControls listens to, so both buttons take the
    // same path. It does nothing while the play button is disabled.
    connect(m_centerPlayButton, &QPushButton::clicked, m_controls->playButton(), &QToolButton::click);
    // Visibility also depends on mayOperate(), which can change with the media status while the
    // play state stays the same.
    connect(m_player, &KvoAVPlayer::mediaStatusChanged, this, [this] { showState(m_player->state()); });
}

void MediaAudioShowWidget::showState(emPlayState state)
{
    // The button needs 70 + 60 = 130: at a height of 129 it stays hidden.
    const bool hasRoom = height() >= CenterButtonSize + BelowCenterButton; // the bar has one too
    m_centerPlayButton->setVisible(
        m_widgetMgr->isEClassroomMode() && state != PlayPlaying && mayOperate() && hasRoom);
}

bool MediaAudioShowWidget::mayOperate() const
{
    return getAuthority() && hasLoaded();
}

// There is no room to say so, and the buttons stay grey until the file is there.
void MediaAudioShowWidget::showError(const KVOAVPlayerError &)
{
    // An error before the file has loaded starts the single shot, which calls preparePlay again
    // after five seconds. If that fails too, the error leads back here, so the attempts go on
    // until the file has loaded. Later errors start nothing.
    constexpr int AgainMs = 5000;
    if (!hasLoaded())
        m_loadAgain.start(AgainMs);
}

void MediaAudioShowWidget::updateControls()
{
    MediaWindowBase::updateControls();
    // The lists too: one may be open when the authority goes.
    for (QWidget *control :
        std::initializer_list<QWidget *>{m_speedButton, m_speedWidget, m_moreButton, m_speedAndRepeatWidget})
        control->setEnabled(mayOperate());
    // The centre button asks mayOperate() as well, so it must be judged again whenever the
    // authority changes.
    showState(m_player->state());
}

// --- Opening

void MediaAudioShowWidget::openAudio(const QString &fileId, const QString &fileName, const QString &mediaPath,
    const QRect &area, const QString &extraInfo)
{
    // Id, name, path and extra information are in place before open() logs them and shows the
    // window, and before preparePlay runs.
    setFileId(fileId);
    setFilename(fileName);
    m_mediaPath = mediaPath;
    m_extraInfo = extraInfo;
    open(area);
    preparePlay();
}

void MediaAudioShowWidget::open(const QRect &area)
{
    qInfo() << "AVAudio:" << fileId() << filename() << withoutQueries(m_mediaPath) << area << m_extraInfo;
    setArea(area);
    generateMinSize(SmallestWidth, 0);
    m_widgetMgr->showWidgetOnCreate(this);
}

// --- Speed

void MediaAudioShowWidget::onSpeedChanged(float speed)
{
    // setSpeed stores the value before it tells the lists, so a list that answers with the speed
    // it was just given ends here and no second status goes out.
    if (speed == m_speed)
        return;
    setSpeed(speed);
    sendStatus();
    trackOperation(QStringLiteral("倍速(%1)").arg(double(speed)));
}

// Sends no status itself, so readTail can apply a received speed without returning it to the
// others.
void MediaAudioShowWidget::setSpeed(float speed)
{
    m_speed = speed;
    m_player->setAudioPlaySpeed(speed);
    m_speedWidget->setSpeed(speed);
    m_speedAndRepeatWidget->setSpeed(speed);
    updateSpeedButton();
}

void MediaAudioShowWidget::updateSpeedButton()
{
    // Two decimals are part of the picture's name: speed 1 gives btn1.00 and 0.5 gives btn0.50,
    // with -checked and -disabled added for those states. A speed without such pictures leaves the
    // button blank.
    const QString picture = QStringLiteral("btn%1").arg(speed(), 0, 'f', 2);
    m_speedButton->setStyleSheet(buttonStyle(QString(), picture)
        + buttonStyle(QStringLiteral(":checked"), picture + QStringLiteral("-checked"))
        + buttonStyle(QStringLiteral(":disabled"), picture + QStringLiteral("-disabled")));
}

// --- Keeping in step

void MediaAudioShowWidget::writeTail(StatusWriter &status)
{
    // readTail takes the fields in this very order. Repeat has to stay last, because the reader
    // takes the end of the data to mean that it wasn't sent.
    writePlayer(status);
    status.text(m_extraInfo).apart().float32(m_speed).apart().int32(repeat());
}

bool MediaAudioShowWidget::readTail(StatusReader &status, const Received &received)
{
    // Everything is read and checked before a member changes, so a refused status leaves the
    // window as it was.
    const PlayerStatus player(status);
    const QString extraInfo = status.text();
    const float speed = status.float32();
    const int repeat = status.atEnd() ? this->repeat() : status.int32(); // older members don't send it
    constexpr float Slowest = 0.1F, Fastest = 10;
    // The range is written as a negated "inside", so that NaN, for which both comparisons are
    // false, is refused too.
    if (!status.ok() || !player.isPlausible() || !(speed >= Slowest && speed <= Fastest) || repeat < -1)
        return false;

    // Compared before the next line overwrites the path; afterwards the two would always be equal
    // and follow() would not learn of another file.
    const bool isOther = player.mediaPath != m_mediaPath;
    m_mediaPath = player.mediaPath;
    m_extraInfo = extraInfo;
    setSpeed(speed);
    followRepeat(repeat, received.isFirst);
    // Takes the window's own value after followRepeat, not the received one, so that the switch
    // shows what is really in force.
    m_speedAndRepeatWidget->setRepeat(this->repeat() != 0);
    if (received.isFirst)
        open(area());
    follow(player, isOther, received.facts.age);
    return true;
}

// --- Frame

bool MediaAudioShowWidget::isNarrow() const
{
    // Only a teacher's bar in the electronic classroom counts as narrow, at a width of 455 for
    // example, but no longer at 456.
    return m_isTeacher && m_widgetMgr->isEClassroomMode() && width() < NarrowWidth;
}

void MediaAudioShowWidget::fitControls()
{
    const bool isNarrow = this->isNarrow();
    // The flag beside each control says whether it is wanted. In a narrow window the more button
    // takes the place of the repeat and speed buttons, since its list offers both.
    fitBar(m_bottomLayout,
        {{m_moreButton, isNarrow}, {m_controls->volumeButton(), true},
            {m_controls->repeatButton(), isRepeatOffered() && !isNarrow}, {m_speedButton, !isNarrow},
            {m_controls->timeText(), true}});
}

bool MediaAudioShowWidget::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == m_audiobottomWidget && event->type() == QEvent::Resize)
        fitControls();
    return MediaWindowBase::eventFilter(watched, event);
}

void MediaAudioShowWidget::resizeEvent(QResizeEvent *event)
{
    MediaWindowBase::resizeEvent(event);
    QRect place(0, 0, CenterButtonSize, CenterButtonSize);
    // Centred in what is left above the lowest 60: in a window 176 high that is 116, so the button
    // covers the rows 23 to 92.
    place.moveCenter(rect().adjusted(0, 0, 0, -BelowCenterButton).center());
    m_centerPlayButton->setGeometry(place);
    // A new height may give or take the room that showState asks for.
    showState(m_player->state());
}

bool MediaAudioShowWidget::isSliderInControlRow() const
{
    // The layout itself records which arrangement is in force, so there is no separate flag to
    // keep in step.
    return m_controlRowLayout->indexOf(m_controls->positionSlider()) >= 0;
}

// Maximised it has room for the slider between the buttons.
void MediaAudioShowWidget::updateSliderLayout(bool maximum)
{
    QWidget *slider = m_controls->positionSlider();
    // Removing a widget from a layout that doesn't hold it does nothing, so the old place needn't
    // be known.
    m_bottomLayout->removeWidget(slider);
    m_controlRowLayout->removeWidget(slider);
    // Index 1 is right behind the play button, and the stretch gives the slider the spare width.
    // In the other layout index 0 puts it over the row.
    if (maximum)
        m_controlRowLayout->insertWidget(1, slider, 1);
    else
        m_bottomLayout->insertWidget(0, slider);
}

void MediaAudioShowWidget::setMaximum(bool maximum)
{
    // A repeated call with the same value must not rearrange the bar again, but it still reaches
    // the base class below.
    if (m_widgetMgr->isEClassroomMode() && maximum != isSliderInControlRow()) {
        updateSliderLayout(maximum);
        m_dividerLabel->setVisible(!maximum);
        (maximum ? m_dragWidget->layout() : m_controlRowLayout)->addWidget(m_widgetTool);
        setBarHeight(maximum ? MaximisedBarHeight : ClassroomBarHeight);
        // Equal minimum and maximum fix the width at 400 while maximised; 0 and QWIDGETSIZE_MAX
        // set it free again.
        m_audiobottomWidget->setMinimumWidth(maximum ? MaximisedBarWidth : 0);
        m_audiobottomWidget->setMaximumWidth(maximum ? MaximisedBarWidth : QWIDGETSIZE_MAX);
    }
    MediaWindowBase::setMaximum(maximum);
    // The buttons that came back to the bar show themselves only then.
    QMetaObject::invokeMethod(this, &MediaAudioShowWidget::fitControls, Qt::QueuedConnection);
}

void MediaAudioShowWidget::closeNoticeWhileMaskedByOther(QSharedPointer<OpaqueCommonPod> context)
{
    // A context from the caller is passed on as it is; only without one is the notice made here
    // with its own text.
    commonCloseNotice(context ? context : makeCloseNoticePod(trId("ID_InRoom_LMS_CloseAudioFirst")));
}
