/*
 * Wires a player to a row of controls for playback outside a class, with no news sent to others.
 * What the user does runs from the controls through togglePlay and seek to the player. The
 * player's own signals come back through onLoaded, onStateChanged and onError, which bring slider,
 * button and error display into line with it. A derived class puts its picture or other output
 * over the bar with setOutput and learns of changes through showState and showError.
 */
#include "mediaformbase.h"

#include "common/cloudresourcereload.h"
#include "mediacontrols.h"
#include "qvolumetoolbutton.h"

#include <QDebug>
#include <QHBoxLayout>
#include <QSlider>

#include <utility>

namespace {

constexpr int BarHeight = 48;

// Where two of these rules are equally specific, Qt takes the later one, so their order counts:
// "[playing=true]" stands behind ":hover" and ":disabled" and wins over both, and the pause
// picture stays on a disabled button while it plays.
QString barStyle()
{
    QString sheet = QStringLiteral(
        "#mediaBar {background: white; border-bottom-left-radius: 4px; border-bottom-right-radius: 4px;}"
        "#mediaBar QLabel {font-size: 14px; color: #7C7C7C;}"
        "#mediaBar QToolButton {border: none; padding: 3px;}");
    // Both arguments go in at once: "#btn_play" with "play" gives "#btn_play {image:
    // url(:/MediaWidget/images/MediaWidget/play.svg);}".
    const auto addPicture = [&sheet](const QByteArray &selector, const char *picture) {
        sheet += QStringLiteral("%1 {image: url(:/MediaWidget/images/MediaWidget/%2.svg);}")
                     .arg(QString::fromLatin1(selector), QLatin1String(picture));
    };
    addPicture("#btn_play", "play");
    addPicture("#btn_play:hover", "play-hover");
    addPicture("#btn_play:disabled", "play-disabled");
    addPicture("#btn_play[playing=true]", "pause");
    addPicture("#btn_play[playing=true]:hover", "pause-hover");
    addPicture("#btn_volume", "sound");
    addPicture("#btn_volume:hover", "sound_hover");
    addPicture("#btn_volume[muted=true]", "mute");
    addPicture("#btn_volume[muted=true]:hover", "mute_hover");
    const QByteArray inHomework = "#mediaBar[clsName=rectangle] ";
    addPicture(inHomework + "#btn_play", "play_fill_normal");
    addPicture(inHomework + "#btn_play:hover", "play_fill_hover");
    addPicture(inHomework + "#btn_play:disabled", "play_fill_disabled");
    addPicture(inHomework + "#btn_play[playing=true]", "pause_fill_normal");
    addPicture(inHomework + "#btn_play[playing=true]:hover", "pause_fill_hover");
    // These two ask for muted=false, so a muted button in this look keeps the general "mute"
    // pictures from above.
    addPicture(inHomework + "#btn_volume[muted=false]", "speaker_wave_normal");
    addPicture(inHomework + "#btn_volume[muted=false]:hover", "speaker_wave_hover");
    addPicture("#btn_repeat", "no-loop");
    addPicture("#btn_repeat:hover", "no-loop-hover");
    addPicture("#btn_repeat:checked", "loop");
    return sheet;
}

} // namespace

MediaFormBase::MediaFormBase(const QString &fileType, QWidget *parent)
    : StyledWidget(parent)
    , m_player(new KvoAVPlayer(this))
    , m_controls(new MediaControls(this, MediaControls::Preview))
    , m_bar(new QWidget(this))
    , m_barLayout(new QHBoxLayout(m_bar))
    , m_fileType(fileType)
{
    // Outside a class they have names of their own.
    const std::pair<const char *, const char *> names[] = {{"playButton", "btn_play"},
        {"positionSlider", "horizontalSlider"}, {"currentTimeLabel", "label_position"},
        {"durationLabel", "label_duration"}, {"volumeButton", "btn_volume"}, {"repeatButton", "btn_repeat"}};
    // The result of findChild is used unchecked: a control that gets another name in
    // MediaControls, without a change in the table above, would crash here.
    for (const auto &[inClass, here] : names)
        findChild<QWidget *>(inClass)->setObjectName(here);
    setStyleSheet(barStyle());
    m_bar->setObjectName(QStringLiteral("mediaBar"));
    m_bar->setFixedHeight(BarHeight);
    m_barLayout->setContentsMargins(20, 0, 20, 0);
    m_barLayout->setSpacing(14);
    // Adding a control to this layout also makes it a child of the bar, which the "#mediaBar
    // QToolButton" and "#mediaBar QLabel" rules need in order to match.
    m_barLayout->addWidget(m_controls->playButton());
    m_barLayout->addWidget(m_controls->positionSlider(), 1);
    m_barLayout->addWidget(m_controls->timeText());
    m_barLayout->addWidget(m_controls->volumeButton());
    // It is in no layout here, so if it were visible it would lie unplaced over the form. A
    // derived class that wants it can add it to m_barLayout and show it.
    m_controls->repeatButton()->hide();
    // Until onLoaded there is nothing to operate.
    m_controls->setControlsEnabled(false);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addWidget(m_bar);

    connect(m_player, &KvoAVPlayer::loaded, this, &MediaFormBase::onLoaded);
    connect(m_player, &KvoAVPlayer::durationChanged, m_controls, &MediaControls::setDuration);
    connect(m_player, &KvoAVPlayer::stateChanged, this, &MediaFormBase::onStateChanged);
    connect(m_player, &KvoAVPlayer::positionChanged, m_controls, [this](qint64 position) {
        if (m_player->isPlaying()) // else it is back at its start, and the slider stays
            m_controls->setPosition(position);
    });
    connect(m_player, &KvoAVPlayer::error, this, &MediaFormBase::onError);

    connect(m_controls, &MediaControls::playPressed, this, &MediaFormBase::togglePlay);
    // The player follows while the slider is still held, and once more when it is let go.
    connect(m_controls, &MediaControls::positionMoved, this, &MediaFormBase::seek);
    connect(m_controls, &MediaControls::positionChosen, this, &MediaFormBase::seek);
    connect(m_controls, &MediaControls::positionSwiped, this, &MediaFormBase::seek);
    // Connected before the first setVolume, so that a change reported by that call reaches the
    // player too.
    connect(m_controls, &MediaControls::volumeChanged, m_player, &KvoAVPlayer::setVolume);
    m_controls->setVolume(MediaControls::usualVolume());
    m_controls->followSwipes(this);
}

// Index 0 puts the output above the bar, and the stretch of 1 gives it all the height that the
// fixed bar leaves. The cast holds because the constructor installs a QVBoxLayout; another kind of
// layout there would break it.
void MediaFormBase::setOutput(QWidget *output)
{
    static_cast<QVBoxLayout *>(layout())->insertWidget(0, output, 1);
}

// The slider is set here as well, because positions that the player reports while it isn't playing
// are dropped in the constructor's handler.
void MediaFormBase::seek(int position)
{
    m_player->seek(position);
    m_controls->setPosition(position);
}

void MediaFormBase::pause()
{
    m_player->pause(true);
}

// A paused player still counts as playing, so there are three cases: running is paused, paused is
// resumed, and stopped starts with play().
void MediaFormBase::togglePlay()
{
    if (m_player->isPlaying())
        m_player->pause(!m_player->isPaused());
    else
        m_player->play();
}

void MediaFormBase::onLoaded()
{
    m_hasLoaded = true;
    m_controls->setControlsEnabled(true);
}

// At the end the slider is put on the full duration, 90000 for a clip of 90 s, and stays there
// until the next play or seek. Paused and stopped both show the play icon.
void MediaFormBase::onStateChanged(emPlayState state)
{
    m_controls->setPlayButtonStyle(state != PlayPlaying);
    if (state == PlayStopped)
        m_controls->setPosition(m_player->duration());
    showState(state);
}

// After a failed first load the controls stay disabled; if the file had loaded before, they stay
// usable for another try. The slider goes back to where the player really is, since a seek may
// have moved it ahead. The failure is reported before the derived class shows it.
void MediaFormBase::onError(const KVOAVPlayerError &error)
{
    qWarning() << metaObject()->className() << "onError:" << error.error() << error.decoderErrorString();
    m_controls->setControlsEnabled(m_hasLoaded);
    m_controls->setPosition(m_player->position());

    CloudResourceFailure failure;
    failure.fromClassroom = false;
    failure.namesLesson = false;
    failure.status = error.error();
    failure.text = error.decoderErrorString();
    failure.loadUrl = m_player->file();
    failure.resourceUrl = m_player->file();
    failure.userFileId = m_userFileId;
    failure.fileType = m_fileType;
    reportCloudResourceReload(failure);
    showError();
}
