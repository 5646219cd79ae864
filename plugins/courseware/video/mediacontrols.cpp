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

const QString LightSliderStyle
    = QStringLiteral("QSlider::add-page:horizontal {background: #E5E5E5;}"
                     "QSlider::handle:horizontal {image: url(:/MediaWidget/images/MediaWidget/handle.svg);}");

// Half as strong. An opacity effect would also paint over windows in front.
const QString ShadedSliderStyle = QStringLiteral(
    "QSlider::sub-page:horizontal {background: #80009265;}"
    "QSlider::add-page:horizontal, QSlider::groove:horizontal {background: rgba(255, 255, 255, 0.15);}"
    "QSlider::handle:horizontal {image: url(:/MediaWidget/images/MediaWidget/"
    "Slider-handler-avpostion-12-12-disabled.svg);}");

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
    , m_slider(new QSlider(Qt::Horizontal, window))
    , m_timeText(new QWidget(window))
    , m_position(new QLabel)
    , m_separator(new QLabel(QStringLiteral("/")))
    , m_duration(new QLabel)
    , m_volumeButton(new QVolumeToolButton(window))
    , m_volumeSlider(new KvoSliderWidgetVer(window))
    , m_repeatButton(new QToolButton(window))
{
    m_playButton->setObjectName(QStringLiteral("playButton"));
    setUp(m_playButton, QString());
    setPlaying(false);
    connect(m_playButton, &QToolButton::pressed, this, &MediaControls::activated);
    connect(m_playButton, &QToolButton::pressed, this, &MediaControls::playPressed);

    m_repeatButton->setObjectName(QStringLiteral("repeatButton"));
    m_repeatButton->setCheckable(true);
    m_repeatButton->setToolTip(trId("ID_Repeatplay"));
    setUp(m_repeatButton,
        PictureStyle.arg(QString(), QStringLiteral("in-no-loop"))
            + PictureStyle.arg(QStringLiteral(":checked"), QStringLiteral("in-loop")));

    initSlider();
    initTime();
    initVolume(window);
}

void MediaControls::setUp(QToolButton *button, const QString &styleSheet) const
{
    const int side = m_look == LargeClassroom ? 32 : 24;
    button->setFixedSize(side, side);
    button->setCursor(Qt::ArrowCursor);
    if (m_look != Preview)
        button->setStyleSheet(styleSheet);
    button->setAttribute(Qt::WA_LayoutUsesWidgetRect);
}

void MediaControls::initSlider()
{
    m_slider->setObjectName(QStringLiteral("positionSlider"));
    auto *style = new KvoSliderStyle;
    style->setParent(m_slider);
    m_slider->setStyle(style);
    m_slider->setStyleSheet(SliderStyle + (m_look == Preview ? LightSliderStyle : QString()));
    m_slider->setFixedHeight(12);
    m_slider->setSingleStep(KeyStepMs);
    m_slider->setPageStep(0);
    m_slider->setRange(0, 0);
    m_slider->setAttribute(Qt::WA_LayoutUsesWidgetRect);
    connect(m_slider, &QSlider::sliderPressed, this, &MediaControls::activated);
    connect(m_slider, &QSlider::sliderMoved, this, &MediaControls::positionMoved);
    connect(m_slider, &QSlider::sliderReleased, this, [this] {
        if (m_slider->isEnabled()) // else it was taken out of the user's hand
            emit positionChosen(m_slider->value());
    });
    connect(m_slider, &QSlider::actionTriggered, this, [this](int action) { // by a key
        if (action != QSlider::SliderMove && m_slider->sliderPosition() != m_slider->value())
            emit positionChosen(m_slider->sliderPosition());
    });
}

void MediaControls::initTime()
{
    auto *layout = new QHBoxLayout(m_timeText);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    for (QLabel *label : {m_position, m_separator, m_duration})
        layout->addWidget(label);
    m_position->setObjectName(QStringLiteral("currentTimeLabel"));
    m_duration->setObjectName(QStringLiteral("durationLabel"));
    m_position->setMinimumWidth(PositionWidth); // more for hours
    m_position->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_position->setText(KvoAVPlayer::formatTime(0, false));
    m_duration->setText(KvoAVPlayer::formatTime(0, false));
    setShaded(false);
}

void MediaControls::initVolume(QWidget *window)
{
    m_volumeButton->setObjectName(QStringLiteral("volumeButton"));
    m_volumeSlider->setObjectName(QStringLiteral("volumeSlider"));
    m_volumeButton->setCheckable(true);
    setUp(m_volumeButton, QString());
    showVolume();
    m_volumePopup = new HoverPopup(
        m_volumeButton, m_volumeSlider, QPoint(m_look == LargeClassroom ? -16 : -20, -150), window);

    connect(m_volumeButton, &QToolButton::pressed, this, &MediaControls::activated);
    connect(m_volumeSlider, &KvoSliderWidgetVer::sliderbarUserPressed, this, [this] {
        if (m_volumeSlider->isVisible())
            emit activated();
    });
    connect(m_volumeSlider, &KvoSliderWidgetVer::signalPosChanged, this, [this](double volume) {
        showVolume();
        m_volumePopup->stayAWhile();
        emit volumeChanged(int(volume));
    });
    connect(m_volumeSlider, &KvoSliderWidgetVer::signalsFinish, this, &MediaControls::volumeChosen);

    if (m_look != Classroom) {
        connect(m_volumeButton, &QToolButton::clicked, m_volumePopup, &HoverPopup::toggle);
        return;
    }
    connect(m_volumeButton, &QVolumeToolButton::mouseMoveIn, m_volumePopup,
        [this](bool isIn) { isIn ? m_volumePopup->open() : m_volumePopup->leave(); });
    connect(m_volumeButton, &QToolButton::clicked, this, [this] {
        constexpr int Audible = 50;
        setVolume(volume() == 0 ? Audible : 0);
        m_volumeButton->setChecked(true);
    });
}

// --- What they show

void MediaControls::setPlaying(bool playing)
{
    if (m_look == Preview) {
        m_playButton->setProperty("playing", playing);
        repolish(m_playButton);
        return;
    }
    m_playButton->setStyleSheet(playStyle(
        playing ? QStringLiteral("classroom-pause-video") : QStringLiteral("classroom-play-video")));
}

void MediaControls::setDuration(qint64 duration)
{
    m_duration->setText(KvoAVPlayer::formatTime(duration, false));
    m_slider->setRange(0, int(qMin<qint64>(duration, std::numeric_limits<int>::max())));
}

void MediaControls::setPosition(qint64 position)
{
    m_position->setText(KvoAVPlayer::formatTime(position, false));
    if (!m_slider->isSliderDown())
        m_slider->setValue(int(qMin<qint64>(position, m_slider->maximum())));
}

void MediaControls::setEnabled(bool enabled)
{
    m_playButton->setEnabled(enabled);
    m_slider->setEnabled(enabled);
}

void MediaControls::setShaded(bool shaded)
{
    if (m_look == Preview)
        return;
    constexpr char Faint[] = "rgba(255, 255, 255, 0.32)";
    m_position->setStyleSheet(textStyle(shaded ? Faint : "#FFE2E2E2"));
    m_separator->setStyleSheet(textStyle(shaded ? Faint : "#FFE2E2E2"));
    m_duration->setStyleSheet(textStyle(shaded ? Faint : "#FFB0B0B0"));

    const QString style = SliderStyle + (shaded ? ShadedSliderStyle : QString());
    if (style != m_slider->styleSheet())
        m_slider->setStyleSheet(style);
}

void MediaControls::fitTimeText(const QLayout *bar, int width)
{
    m_timeText->show();
    m_timeText->setVisible(bar->minimumSize().width() <= width);
}

// --- Volume

int MediaControls::usualVolume()
{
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
    m_volumeSlider->setVolume(volume);
}

void MediaControls::showVolume()
{
    if (m_look == Preview) {
        m_volumeButton->setProperty("muted", volume() == 0);
        repolish(m_volumeButton);
        return;
    }
    const QString style
        = volumeStyle(volume() == 0 ? QStringLiteral("btn-muteVolume") : QStringLiteral("btn-openVolume"));
    if (style != m_volumeButton->styleSheet())
        m_volumeButton->setStyleSheet(style);
}

// --- Gestures

void MediaControls::followSwipes(QWidget *target)
{
    for (const KvoGesture::Type type :
        {KvoGesture::HorizontalSwipe, KvoGesture::VerticalSwipe, KvoGesture::Press})
        KvoGesture::grab(target, type);

    const KvoGesture *gesture = KvoGesture::instance();
    connect(gesture, &KvoGesture::swipeStart, this,
        [this, target](QObject *swiped, Qt::Orientation orientation, int, int movement) {
            if (swiped != target)
                return;
            m_swipe.begin();
            onSwiped(orientation, movement);
        });
    connect(gesture, &KvoGesture::swipeUpdate, this,
        [this, target](QObject *swiped, Qt::Orientation orientation, int, int movement) {
            if (swiped == target)
                onSwiped(orientation, movement);
        });
}

void MediaControls::onSwiped(Qt::Orientation orientation, int movement)
{
    const bool isVolume = orientation == Qt::Vertical;
    if (isVolume)
        m_volumePopup->open();
    const int steps = m_swipe.move(isVolume ? -movement : movement);
    if (steps == 0)
        return;
    if (isVolume) {
        setVolume(volume() + steps * VolumeStep);
    } else {
        emit positionSwiped(qBound(0, m_slider->value() + steps * SwipeStepMs, m_slider->maximum()));
    }
}
