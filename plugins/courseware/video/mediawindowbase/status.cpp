// Which member tells the class what plays where, and how the others follow.

#include "mediawindowbase.h"

#include "common/statusbytes.h"
#include "video/mediacontrols.h"

#include <LinkEngine/model.h>

#include <QDebug>

#include <ctime>

namespace {

constexpr int BroadcastMs = 5000;
constexpr int ToleranceMs = 2000;
constexpr qint64 LongestMs = 1000LL * 3600 * 24 * 365; // nothing plays longer

} // namespace

// Goes on while the computer sleeps, and nobody sets it.
qint64 MediaWindowBase::now()
{
    timespec time;
    clock_gettime(CLOCK_BOOTTIME, &time);
    return time.tv_sec * 1000LL + time.tv_nsec / 1000000;
}

void MediaWindowBase::initBroadcast()
{
    m_statusTimer->setInterval(BroadcastMs);
    connect(m_statusTimer, &QTimer::timeout, this, &MediaWindowBase::sendStatusTimerCB);
    if (const auto model = Model::getInstance()) {
        const auto update = [this] {
            updateBroadcast();
            updateRepeatButtonShow();
        };
        connect(model, &Model::onlineStateChanged, this, update);
        connect(
            model->getCommandUserSettings().get(), &CommandUserSettings::authorizeStateChanged, this, update);
    }
}

bool MediaWindowBase::isBroadcaster() const
{
    const auto model = Model::getInstance();
    return model && model->isFirstAuthorized(true) && isFirstClientAuthorized();
}

void MediaWindowBase::sendStatusTimerCB()
{
    const qint64 last = std::exchange(m_lastTick, now());
    const bool hasSlept = m_lastTick - last > BroadcastMs + ToleranceMs; // the class has not
    if (hasSlept)
        catchUp();
    else if (isBroadcaster())
        repeatStatus();
}

// Members come and go, and with them who is the first.
void MediaWindowBase::updateBroadcast()
{
    const bool isDue = m_player->state() == PlayPlaying && isBroadcaster();
    if (isDue == m_statusTimer->isActive())
        return;
    if (isDue) {
        m_lastTick = now();
        m_statusTimer->start();
        return;
    }
    m_statusTimer->stop();
    if (m_player->state() == PlayPlaying)
        repeatStatus(); // the last word of the one before
}

MediaWindowBase::PlayerStatus::PlayerStatus(StatusReader &status)
    : state(status.int32())
    , position(qMin(status.int64(), LongestMs))
    , mediaPath(status.text())
    , duration(qMin(status.int64(), LongestMs))
{ }

bool MediaWindowBase::PlayerStatus::isPlausible() const
{
    return state >= PlayStopped && state <= PlayPaused && position >= 0 && duration >= 0;
}

void MediaWindowBase::writePlayer(StatusWriter &status)
{
    m_toldPosition = m_pendingSeekPos.value_or(position());
    m_heardPosition = m_toldPosition; // the others go on from there
    m_heardAt = now();
    status.int32(m_manualStatus.value_or(m_playState))
        .apart() // it has gone on, whatever was changed
        .int64(m_toldPosition)
        .text(m_mediaPath)
        .int64(m_player->duration());
}

void MediaWindowBase::follow(const PlayerStatus &status, bool isOther, qint64 age)
{
    log() << "Received sync cmd status" << status.state << "pos" << status.position << "speed" << speed();
    if (isOther)
        preparePlay();

    // The class has played on since.
    auto state = emPlayState(status.state);
    qint64 position = status.position;
    if (state == PlayPlaying) {
        const auto now = positionAfter(age, position, status.duration);
        state = now ? PlayPlaying : PlayStopped;
        position = now.value_or(0);
    }
    m_heardPosition = position;
    m_heardAt = now();
    m_isSettling = false;

    m_playState = state; // also while it is loading
    // First to the place, so that it never plays elsewhere. Stopping leads to the start.
    if (state == PlayStopped)
        m_player->stop();
    const qint64 round = m_repeat != 0 ? m_player->duration() : 0; // one of the two may have started over
    const bool isInStep = state == PlayPlaying
        && (isPlayingNear(position) || isPlayingNear(position - round) || isPlayingNear(position + round));
    if (!isInStep)
        m_player->seek(position);
    if (state != PlayStopped)
        m_player->setState(state);
    m_controls->setPosition(position);
    updateRepeatButtonShow();
    if (std::exchange(m_isRepeatIgnored, false))
        sendNews();
}

// Where a clip is now that played there so many ms ago. None: it has ended.
std::optional<qint64> MediaWindowBase::positionAfter(qint64 time, qint64 position, qint64 duration) const
{
    position += qint64(double(time) * speed());
    if (duration == 0 || position < duration)
        return position;
    return m_repeat != 0 ? std::optional(position % duration) : std::nullopt;
}

// Of the class, while the player here still loads.
qint64 MediaWindowBase::position() const
{
    if (m_player->isLoaded() || m_playState != PlayPlaying || m_heardAt == 0)
        return m_player->position();
    return positionAfter(now() - m_heardAt, m_heardPosition, m_player->duration()).value_or(0);
}

// The class didn't wait for the player here.
void MediaWindowBase::catchUp()
{
    if (m_heardAt == 0)
        return;
    if (m_playState != PlayPlaying) {
        m_player->seek(m_heardPosition);
        return;
    }
    if (const auto place = positionAfter(now() - m_heardAt, m_heardPosition, m_player->duration())) {
        m_player->seek(*place);
    } else {
        m_playState = PlayStopped;
        m_player->stop();
    }
}

// A fast player is farther ahead when the others' words arrive.
bool MediaWindowBase::isPlayingNear(qint64 position) const
{
    return m_player->state() == PlayPlaying
        && qAbs(position - m_player->position()) <= qint64(ToleranceMs * speed());
}
