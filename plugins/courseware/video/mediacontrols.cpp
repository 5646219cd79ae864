/*
 * Makes the play button, position slider, time text, volume and repeat controls that a media
 * window arranges in its own bar. User actions leave as signals, and the owner reports back
 * through setDuration, setPosition and the enabling methods. The volume lives in the slider of the
 * popup: clicks, drags and swipes all change it there, and its change signal then updates the
 * button and emits volumeChanged. The look given at construction decides sizes, pictures and
 * whether the volume popup opens on hover.
 */
#include "mediacontrols.h"

#include "common/repolish.h"
#include "common/textid.h"
#include "hoverpopup.h"
#include "kvosliderwidgetver.h"
#include "qvolumetoolbutton.h"

#include <KvoBase/kvosettings.h>
#include <KvoCamera/kvoavplayer.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoWidgets/kvosliderstyle.h>

#include <QHBoxLayout>
#include <QLabel>
#include <QSlider>

namespace {

constexpr int PositionWidth = 35;
constexpr int ShortestSlider = 56;
constexpr int KeyStepMs = 5000;
constexpr int SwipeStepMs = 2000;
constexpr int VolumeStep = 5;

const QString SliderStyle = QStringLiteral(
    "QSlider {margin-left: 6px; margin-right: 6px;}"
    "QSlider::sub-page:horizontal {background: #FF009265; border: none; border-radius: 2px; height: 4px;}"
    "QSlider::add-page:horizontal {background: #52FFFFFF; border: none; border-radius: 2px; height: 4px;}"
    "QSlider::groove:horizontal {background: rgba(255, 255, 255, 0.32); border-radius: 2px; height: 4px;}"
    "QSlider::handle:horizontal {image: url(:/MediaWidget/images/MediaWidget/"
    "Slider-handler-avpostion-12-12.svg); width: 12px; margin: -4px;}");

// Appended to SliderStyle: where both set the same property the later rule wins, and the handle's
// width and margin from above stay in force.
const QString LightSliderStyle
    = QStringLiteral("QSlider::add-page:horizontal {background: #E5E5E5;}"
                     "QSlider::handle:horizontal {image: url(:/MediaWidget/images/MediaWidget/handle.svg);}");

// Half as strong. An opacity effect would also paint over windows in front.
const QString ShadedSliderStyle = QStringLiteral(
    "QSlider::sub-page:horizontal {background: #80009265;}"
    "QSlider::add-page:horizontal, QSlider::groove:horizontal {background: rgba(255, 255, 255, 0.15);}"
    "QSlider::handle:horizontal {image: url(:/MediaWidget/images/MediaWidget/"
    "Slider-handler-avpostion-12-12-disabled.svg);}");

// First the state, then the picture: ":checked" and "in-loop" give the rule for a checked button
// with in-loop.svg.
const QString PictureStyle
    = QStringLiteral("QToolButton%1 {border: none; image: url(:/MediaWidget/images/MediaWidget/%2.svg);}");

QString playStyle(const QString &picture)
{
    return PictureStyle.arg(QString(), picture)
        + PictureStyle.arg(QStringLiteral(":disabled"), picture + QStringLiteral("-disabled"));
}

QString volumeStyle(const QString &picture)
{
    return PictureStyle.arg(QString(), picture + QStringLiteral("-normal"))
        + PictureStyle.arg(QStringLiteral(":checked"), picture + QStringLiteral("-checked"))
        + PictureStyle.arg(QStringLiteral(":disabled"), picture + QStringLiteral("-disabled"));
}

QString textStyle(const char *color)
{
    return QStringLiteral("color: %1; font-size: 12px;").arg(QLatin1String(color));
}

} // namespace

MediaControls::MediaControls(QWidget *window, Look look)
    : QObject(window)
    , m_look(look)
    , m_playButton(new QToolButton(window))
    , m_positionSlider(new QSlider(Qt::Horizontal, window))
    , m_timeText(new QWidget(window))
    , m_currentTimeLabel(new QLabel)
    , m_separatorLabel(new QLabel(QStringLiteral("/")))
    , m_durationLabel(new QLabel)
    , m_volumeButton(new QVolumeToolButton(window))
    , m_volumeSlider(new KvoSliderWidgetVer(window))
    , m_repeatButton(new QToolButton(window))
{
    m_playButton->setObjectName(QStringLiteral("playButton"));
    setControlButtonSize(m_playButton);
    setPlayButtonStyle(true);
    // Connected before playPressed, so activated goes out first, as Qt calls receivers in the
    // order of their connection.
    connect(m_playButton, &QToolButton::pressed, this, &MediaControls::activated);
    connect(m_playButton, &QToolButton::pressed, this, &MediaControls::playPressed);

    m_repeatButton->setObjectName(QStringLiteral("repeatButton"));
    m_repeatButton->setCheckable(true);
    m_repeatButton->setToolTip(trId("ID_Repeatplay"));
    setControlButtonSize(m_repeatButton);
    if (m_look != Preview) {
        m_repeatButton->setStyleSheet(PictureStyle.arg(QString(), QStringLiteral("in-no-loop"))
            + PictureStyle.arg(QStringLiteral(":checked"), QStringLiteral("in-loop")));
    }

    initSlider();
    initTime();
    initVolume(window);
}

void MediaControls::setControlButtonSize(QToolButton *button) const
{
    // Windows also call this for buttons of their own, so that these match the ones made here.
    const int side = m_look == LargeClassroom ? 32 : 24;
    button->setFixedSize(side, side);
    button->setCursor(Qt::ArrowCursor);
    // Layouts then count the exact square and not the rectangle a platform's style would report,
    // which keeps the spacing the same everywhere.
    button->setAttribute(Qt::WA_LayoutUsesWidgetRect);
}

void MediaControls::initSlider()
{
    m_positionSlider->setObjectName(QStringLiteral("positionSlider"));
    auto *style = new KvoSliderStyle;
    // QWidget::setStyle doesn't take ownership, so the slider is made the parent and the style is
    // deleted along with it.
    style->setParent(m_positionSlider);
    m_positionSlider->setStyle(style);
    m_positionSlider->setStyleSheet(SliderStyle + (m_look == Preview ? LightSliderStyle : QString()));
    m_positionSlider->setFixedHeight(12);
    m_positionSlider->setMinimumWidth(ShortestSlider);
    m_positionSlider->setSingleStep(KeyStepMs);
    // With a step of 0 the page actions leave the position where it is, and the actionTriggered
    // handler below then finds no difference to report.
    m_positionSlider->setPageStep(0);
    // Until setDuration widens the range the slider can't leave 0.
    m_positionSlider->setRange(0, 0);
    m_positionSlider->setAttribute(Qt::WA_LayoutUsesWidgetRect);
    connect(m_positionSlider, &QSlider::sliderPressed, this, &MediaControls::activated);
    connect(m_positionSlider, &QSlider::sliderMoved, this, &MediaControls::positionMoved);
    connect(m_positionSlider, &QSlider::sliderReleased, this, [this] {
        // Disabling a slider in the middle of a drag makes Qt let go of the handle, which emits
        // sliderReleased too. That is no choice of the user, so it is reported as given up.
        if (m_positionSlider->isEnabled())
            emit positionChosen(m_positionSlider->value());
        else
            emit positionGivenUp();
    });
    connect(m_positionSlider, &QSlider::actionTriggered, this, [this](int action) { // by a key
        // Qt emits actionTriggered after moving sliderPosition but before value follows. At 12000
        // a step to the right gives 17000 against 12000, and 17000 is sent. At either end both are
        // equal and nothing is. Drags are left out, since sliderMoved and sliderReleased report
        // them.
        if (action != QSlider::SliderMove && m_positionSlider->sliderPosition() != m_positionSlider->value())
            emit positionChosen(m_positionSlider->sliderPosition());
    });
}

void MediaControls::initTime()
{
    auto *timeLayout = new QHBoxLayout(m_timeText);
    timeLayout->setContentsMargins(0, 0, 0, 0);
    timeLayout->setSpacing(0);
    // Keeps the container exactly as large as its labels, so it grows by itself when a time gets
    // longer.
    timeLayout->setSizeConstraint(QLayout::SetFixedSize);
    for (QLabel *label : {m_currentTimeLabel, m_separatorLabel, m_durationLabel})
        timeLayout->addWidget(label);
    m_currentTimeLabel->setObjectName(QStringLiteral("currentTimeLabel"));
    m_durationLabel->setObjectName(QStringLiteral("durationLabel"));
    m_currentTimeLabel->setMinimumWidth(PositionWidth); // more for hours
    m_currentTimeLabel->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_currentTimeLabel->setText(KvoAVPlayer::formatTime(0, false));
    m_durationLabel->setText(KvoAVPlayer::formatTime(0, false));
    setControlsEnabledLook(true);
}

void MediaControls::initVolume(QWidget *window)
{
    m_volumeButton->setObjectName(QStringLiteral("volumeButton"));
    m_volumeSlider->setObjectName(QStringLiteral("volumeSlider"));
    m_volumeButton->setCheckable(true);
    setControlButtonSize(m_volumeButton);
    setVolumeButtonStyle(volume() == 0);
    m_volumePopup = new HoverPopup(
        m_volumeButton, m_volumeSlider, QPoint(m_look == LargeClassroom ? -16 : -20, -150), window);

    connect(m_volumeButton, &QToolButton::pressed, this, &MediaControls::activated);
    connect(m_volumeSlider, &KvoSliderWidgetVer::sliderbarUserPressed, this, [this] {
        // The slider sends this signal for volumes set by code as well. An open popup is taken as
        // the sign that the user is at work.
        if (m_volumeSlider->isVisible())
            emit activated();
    });
    connect(m_volumeSlider, &KvoSliderWidgetVer::signalPosChanged, this, [this](double volume) {
        setVolumeButtonStyle(volume == 0);
        // A swipe changes the volume while the pointer is outside popup and button, and without
        // this the popup's timer could close it meanwhile.
        m_volumePopup->stayAWhile();
        emit volumeChanged(int(volume));
    });
    connect(m_volumeSlider, &KvoSliderWidgetVer::signalsFinish, this, &MediaControls::volumeChosen);

    // In the other looks a click just opens or closes the popup. Only Classroom adds hovering, and
    // there a mouse click is free to mute.
    if (m_look != Classroom) {
        connect(m_volumeButton, &QToolButton::clicked, m_volumePopup, &HoverPopup::toggle);
        return;
    }
    connect(m_volumeButton, &QVolumeToolButton::mouseMoveIn, m_volumePopup,
        [this](bool isIn) { isIn ? m_volumePopup->openByHover() : m_volumePopup->leave(); });
    connect(m_volumeButton, &QToolButton::clicked, this, [this] {
        if (m_volumeButton->isClickedByFinger()) {
            m_volumePopup->toggle();
            return;
        }
        constexpr int Audible = 50;
        // The earlier volume isn't kept: 30 goes to 0, and the next click brings 50. Going through
        // setVolume also updates the picture and emits volumeChanged.
        setVolume(volume() == 0 ? Audible : 0);
        // The click has just flipped the checkable button; this puts it back to the look it has
        // while hovered.
        m_volumeButton->setChecked(true);
    });
}

// --- What they show

void MediaControls::setPlayButtonStyle(bool playIcon)
{
    if (m_look == Preview) {
        // The Preview look leaves the picture to a style sheet that can select by this property.
        // Qt doesn't apply style sheets anew when a property changes, hence the repolish.
        m_playButton->setProperty("playing", !playIcon);
        repolish(m_playButton);
        return;
    }
    m_playButton->setStyleSheet(playStyle(
        playIcon ? QStringLiteral("classroom-play-video") : QStringLiteral("classroom-pause-video")));
}

void MediaControls::setDuration(qint64 duration)
{
    m_durationLabel->setText(KvoAVPlayer::formatTime(duration, false));
    // The slider works with int, so a duration beyond its limit is cut to 2147483647 instead of
    // wrapping to a negative range.
    m_positionSlider->setRange(0, int(qMin<qint64>(duration, std::numeric_limits<int>::max())));
}

void MediaControls::setPosition(qint64 position)
{
    m_currentTimeLabel->setText(KvoAVPlayer::formatTime(position, false));
    // During a drag the handle belongs to the user, and only the time text goes on following.
    // Before a duration is known the maximum is 0, so the slider stays at 0 whatever the position.
    if (!m_positionSlider->isSliderDown())
        m_positionSlider->setValue(int(qMin<qint64>(position, m_positionSlider->maximum())));
}

void MediaControls::setControlsEnabled(bool enabled)
{
    // Volume and repeat stay usable. The faint colours are set apart, by setControlsEnabledLook.
    m_playButton->setEnabled(enabled);
    m_positionSlider->setEnabled(enabled);
}

void MediaControls::setControlsEnabledLook(bool enabled)
{
    if (m_look == Preview)
        return;
    constexpr char Faint[] = "rgba(255, 255, 255, 0.32)";
    m_currentTimeLabel->setStyleSheet(textStyle(enabled ? "#FFE2E2E2" : Faint));
    m_separatorLabel->setStyleSheet(textStyle(enabled ? "#FFE2E2E2" : Faint));
    m_durationLabel->setStyleSheet(textStyle(enabled ? "#FFB0B0B0" : Faint));

    const QString style = SliderStyle + (enabled ? QString() : ShadedSliderStyle);
    // Setting a style sheet makes Qt style the widget anew even if the text is the same, so an
    // unchanged one is skipped.
    if (style != m_positionSlider->styleSheet())
        m_positionSlider->setStyleSheet(style);
}

// --- Volume

int MediaControls::usualVolume()
{
    // The setting holds a share, not a percentage: the default 0.5 gives 50.
    const float share
        = KvoSettings::instance()->getSetting(QStringLiteral("MediaPlayer/MEDIA_VOLUME"), 0.5).toFloat();
    return int(share * 100);
}

int MediaControls::volume() const
{
    return m_volumeSlider->volume();
}

void MediaControls::setVolume(int volume)
{
    // Takes the same path as a drag, so volumeChanged is emitted for this call too, and the bar
    // limits the value to 0 to 100.
    m_volumeSlider->setVolume(volume);
}

void MediaControls::setVolumeButtonStyle(bool muted)
{
    if (m_look == Preview) {
        m_volumeButton->setProperty("muted", muted);
        repolish(m_volumeButton);
        return;
    }
    const QString style
        = volumeStyle(muted ? QStringLiteral("btn-muteVolume") : QStringLiteral("btn-openVolume"));
    if (style != m_volumeButton->styleSheet())
        m_volumeButton->setStyleSheet(style);
}

// --- Gestures

void MediaControls::followSwipes(QWidget *target)
{
    for (const KvoGesture::Type type :
        {KvoGesture::HorizontalSwipe, KvoGesture::VerticalSwipe, KvoGesture::Press})
        KvoGesture::grab(target, type);

    // Builds the handlers for start and update, which differ only in isBegin. The gesture object
    // is shared by the whole program, so each handler drops swipes that belong to another widget.
    const auto follow = [this, target](bool isBegin) {
        return [this, target, isBegin](QObject *swiped, Qt::Orientation orientation, int, int delta) {
            if (swiped != target)
                return;
            if (orientation == Qt::Vertical)
                onVerticalScrollGesture(delta, isBegin);
            else
                onHorizontalScrollGesture(delta, isBegin);
        };
    };
    connect(KvoGesture::instance(), &KvoGesture::swipeStart, this, follow(true));
    connect(KvoGesture::instance(), &KvoGesture::swipeUpdate, this, follow(false));
}

void MediaControls::onVerticalScrollGesture(int delta, bool isBegin)
{
    // Does nothing if the popup is already visible, so it can be called for every update of the
    // swipe.
    m_volumePopup->open();
    // Screen coordinates grow downwards, so the sign is turned to let an upward swipe raise the
    // volume. Two steps take 40 to 50.
    const int steps = m_swipe.move(-delta, isBegin);
    if (steps != 0)
        setVolume(volume() + steps * VolumeStep);
}

void MediaControls::onHorizontalScrollGesture(int delta, bool isBegin)
{
    const int steps = m_swipe.move(delta, isBegin);
    if (steps == 0)
        return;
    // Three steps from 10000 give 16000, kept within 0 and the duration. The slider isn't moved
    // here, so the next steps count from wherever setPosition has put it by then.
    const int position = m_positionSlider->value() + steps * SwipeStepMs;
    emit positionSwiped(qBound(0, position, m_positionSlider->maximum()));
}
