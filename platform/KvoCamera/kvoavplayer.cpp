/*
 * Turns calls that may come at any time into steps of a MediaEngine, which is made anew for each
 * loading and dropped on an error or when another file is set. load() leads to open(), directly or
 * through an EncryptedPlaylist that supplies the address; once the engine is ready, onReady()
 * applies the position and state asked for meanwhile. play(), pause() and stop() all go through
 * setState(), which touches the engine only while m_isLoaded is true. Failures of the playlist and
 * the engine meet in fail().
 */
#include "kvoavplayer.h"

#include "encryptedplaylist.h"
#include "mediaengine.h"
#include "mpvfunctions.h"
#include "videosurface.h"

#include <QDir>
#include <QUrl>

namespace {

emPlayError errorOf(int mpvError)
{
    switch (mpvError) {
    case MPV_ERROR_UNKNOWN_FORMAT:
    case MPV_ERROR_NOTHING_TO_PLAY:
        return FormatError;
    case MPV_ERROR_LOADING_FAILED:
        return OpenError;
    default:
        return PlayerError;
    }
}

// For the decoder, which also knows addresses that lead elsewhere than to a file. Empty: it is none.
QString sourceOf(const QString &file)
{
    const QUrl url(file);
    if (url.scheme() == QLatin1String("http") || url.scheme() == QLatin1String("https"))
        return QString::fromLatin1(url.toEncoded());
    const QString path = url.isLocalFile() ? url.toLocalFile() : file;
    return QDir::isAbsolutePath(path) ? path : QString();
}

} // namespace

KvoAVPlayer::KvoAVPlayer(QObject *parent, const QHash<QString, QVariant> &)
    : QObject(parent)
{ }

KvoAVPlayer::~KvoAVPlayer()
{
    close();
    // With a parent widget it belongs to that one; if the parent has already deleted it, m_surface
    // is null by now.
    if (m_surface && !m_surface->parentWidget())
        delete m_surface;
}

QWidget *KvoAVPlayer::widget()
{
    if (!m_surface)
        m_surface = new VideoSurface;
    return m_surface;
}

// --- Loading

void KvoAVPlayer::setFile(const QString &file)
{
    if (file == m_file)
        return;
    // While a file plays, stop() sends stateChanged() and stopped(); after close() it would be
    // silent.
    stop();
    close();
    m_file = file;
    m_duration = 0;
}

void KvoAVPlayer::setCryptoHlsParam(const QByteArray &privateKey, const QByteArray &token, const QByteArray &)
{
    m_privateKey = privateKey;
    m_token = token;
}

void KvoAVPlayer::load()
{
    // m_playlist stays set after it is ready, until close(), so either pointer means that loading
    // has begun. fail() clears both, which lets load() try again.
    if (m_engine || m_playlist || m_file.isEmpty())
        return;
    if (!m_isEncrypted) {
        open(sourceOf(m_file));
        return;
    }
    m_playlist = std::make_unique<EncryptedPlaylist>(QUrl(m_file), m_privateKey, m_token);
    connect(m_playlist.get(), &EncryptedPlaylist::ready, this, &KvoAVPlayer::open);
    connect(
        m_playlist.get(), &EncryptedPlaylist::failed, this, [this](emPlayError error, const QString &text) {
            fail({error, text});
        });
}

void KvoAVPlayer::open(const QString &source)
{
    m_engine = std::make_unique<MediaEngine>(m_surface != nullptr);
    MediaEngine *engine = m_engine.get();
    if (!engine->handle() || source.isEmpty()) {
        const KVOAVPlayerError reason = source.isEmpty()
            ? KVOAVPlayerError(OpenError, QStringLiteral("no address of a file"))
            : KVOAVPlayerError(PlayerError, QStringLiteral("no decoder"));
        // Queued, so that load() returns before error() comes. The engine is the context: if
        // close() deletes it first, the failure is dropped with it.
        QMetaObject::invokeMethod(
            engine, [this, reason] { fail(reason); }, Qt::QueuedConnection);
        return;
    }

    connect(engine, &MediaEngine::ready, this, [this](qint64 duration) {
        // Set before onReady(), whose setState() would otherwise only note the state. The duration
        // comes before it too, so that receivers of loaded() find it known.
        m_isLoaded = true;
        onDurationChanged(duration);
        onReady();
    });
    connect(engine, &MediaEngine::durationChanged, this, &KvoAVPlayer::onDurationChanged);
    connect(engine, &MediaEngine::moved, this, &KvoAVPlayer::onMoved);
    connect(engine, &MediaEngine::seeked, this, [this] {
        emit seekFinished(m_position);
        emit positionChanged(m_position);
    });
    connect(engine, &MediaEngine::waiting, this, &KvoAVPlayer::setWaiting);
    connect(engine, &MediaEngine::ended, this, [this] {
        if (m_state == PlayPlaying)
            stop();
    });
    connect(engine, &MediaEngine::failed, this, [this](int error) {
        fail({errorOf(error), QString::fromUtf8(Late::mpv_error_string(error))});
    });

    if (m_surface)
        m_surface->attach(engine->player());
    engine->setVolume(m_volume);
    engine->setSpeed(double(m_speed));
    engine->setRepeated(m_repeat != 0);
    engine->load(source);
}

void KvoAVPlayer::close()
{
    if (m_surface)
        m_surface->detach();
    m_engine.reset();
    m_isLoaded = false;
    setWaiting(false);
    if (m_playlist) { // it may be the one that tells of its failure
        // Without this, a playlist that gets ready before it is deleted would open an engine for a
        // file already given up.
        m_playlist->disconnect(this);
        m_playlist.release()->deleteLater();
    }
}

void KvoAVPlayer::fail(const KVOAVPlayerError &reason)
{
    // Comes first, so that a receiver of the signals below can load again at once. m_position is
    // kept, and onReady() then seeks there.
    close();
    m_wantedState = PlayStopped;
    changeState(PlayStopped);
    emit error(reason);
}

void KvoAVPlayer::setWaiting(bool waiting)
{
    if (std::exchange(m_isWaiting, waiting) != waiting)
        emit this->waiting(waiting);
}

void KvoAVPlayer::onReady()
{
    // A receiver may delete the player or set another file, hence both checks before the wanted
    // state is applied.
    const QPointer<KvoAVPlayer> guard(this);
    if (m_position != 0)
        m_engine->seek(m_position);
    emit mediaStatusChanged(MediaReady);
    if (guard)
        emit loaded();
    if (guard && m_isLoaded)
        setState(m_wantedState);
}

void KvoAVPlayer::onDurationChanged(qint64 duration)
{
    if (duration == m_duration)
        return;
    m_duration = duration;
    emit durationChanged(duration);
}

// --- Playing

void KvoAVPlayer::changeState(emPlayState state)
{
    if (state == m_state)
        return;
    const emPlayState before = std::exchange(m_state, state);
    if (before == PlayStopped)
        m_isStarting = true;
    emit stateChanged(state);
}

void KvoAVPlayer::play()
{
    setState(PlayPlaying);
}

void KvoAVPlayer::pause(bool paused)
{
    if (isPlaying() && paused != isPaused()) {
        setState(paused ? PlayPaused : PlayPlaying);
        emit this->paused(paused);
    }
}

void KvoAVPlayer::stop()
{
    setState(PlayStopped);
}

void KvoAVPlayer::setState(emPlayState state)
{
    m_wantedState = state;
    if (!m_isLoaded) {
        if (state == PlayStopped)
            m_position = 0;
        else
            load();
        return;
    }
    if (state == m_state)
        return;

    const bool isEnding = state == PlayStopped;
    const bool isAtEnd = m_engine->isAtEnd() || (m_duration > 0 && m_position >= m_duration);
    // Has to come before changeState(): when stopping, m_state is still PlayPlaying or PlayPaused,
    // and seek() skips an unchanged position unless it is PlayPlaying.
    if (isEnding || (isAtEnd && state == PlayPlaying))
        seek(0);
    m_engine->setPaused(state != PlayPlaying);
    const QPointer<KvoAVPlayer> guard(this);
    changeState(state);
    if (guard && isEnding)
        emit stopped();
}

void KvoAVPlayer::seek(qint64 position)
{
    // With a duration of 5000, 7000 becomes 5000 and -20 becomes 0; while the duration is unknown
    // there is no upper limit.
    position = qMax(0LL, m_duration > 0 ? qMin(position, m_duration) : position);
    if (position == m_position && m_state != PlayPlaying)
        return; // it shows that picture
    m_position = position;
    if (m_isLoaded)
        m_engine->seek(position);
}

void KvoAVPlayer::onMoved(qint64 position)
{
    if (position == m_position)
        return;
    m_position = position;
    // The flag is cleared only while playing, so a move reported during a pause doesn't use up
    // started().
    if (m_state == PlayPlaying && std::exchange(m_isStarting, false))
        emit started();
    emit positionChanged(position);
}

void KvoAVPlayer::setVolume(int volume)
{
    m_volume = qBound(0, volume, 100);
    if (m_engine)
        m_engine->setVolume(m_volume);
}

void KvoAVPlayer::setAudioPlaySpeed(float speed)
{
    m_speed = speed;
    if (m_engine)
        m_engine->setSpeed(double(speed));
}

void KvoAVPlayer::setRepeat(int count, qint64, qint64)
{
    m_repeat = count;
    if (m_engine)
        m_engine->setRepeated(count != 0);
}

QString KvoAVPlayer::formatTime(qint64 time, bool withHours)
{
    // 3725999 ms are 3725 s and give "1:02:05"; 65000 ms give "01:05", or "0:01:05" with hours.
    const qint64 seconds = time / 1000;
    const auto twoDigits
        = [](qint64 number) { return QStringLiteral("%1").arg(number, 2, 10, QLatin1Char('0')); };
    const qint64 hours = seconds / 3600;
    const QString rest = twoDigits(seconds / 60 % 60) + QLatin1Char(':') + twoDigits(seconds % 60);
    return hours > 0 || withHours ? QString::number(hours) + QLatin1Char(':') + rest : rest;
}
