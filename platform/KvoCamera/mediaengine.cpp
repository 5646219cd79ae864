#include "mediaengine.h"

#include "mpvfunctions.h"

#include <QCoreApplication>
#include <QDebug>
#include <QPointer>
#include <QThreadPool>
#include <QTimer>

#include <clocale>
#include <cmath>

namespace {

// Files come from a server that others name: nothing of them may start programs, load scripts or reach into
// this computer.
constexpr std::pair<const char *, const char *> Options[] = {
    {"config", "no"},
    {"load-scripts", "no"},
    {"ytdl", "no"},
    {"autoload-files", "no"},
    {"input-default-bindings", "no"},
    {"input-vo-keyboard", "no"},
    {"osc", "no"},
    {"load-stats-overlay", "no"},
    {"load-osd-console", "no"},
    {"load-auto-profiles", "no"},
    {"osd-level", "0"},
    {"terminal", "no"},
    {"idle", "yes"},
    {"demuxer", "lavf"}, // playlists of other kinds would lead anywhere
    {"network-timeout", "20"}, // s
    {"demuxer-max-bytes", "64MiB"},
    {"demuxer-max-back-bytes", "32MiB"},
    {"pause", "yes"},
    {"keep-open", "yes"},
    {"keep-open-pause", "no"},
    {"hr-seek", "yes"},
    {"audio-display", "no"},
    {"video-rotate", "no"}, // it aborts over pictures that lie on their side: see turnUpright()
    {"ao", "pulse,null"}, // without a device it plays in silence
    {"zimg-scaler", "bilinear"},
    {"zimg-dither", "no"},
};

// For the parts of a stream. Without "file": no playlist reads what lies on this computer.
char Protocols[] = "http,https,httpproxy,tcp,tls,crypto,data";

enum Property : quint64 { TimePosition = 1, Duration, Seekable, EndReached, LackOfBytes, CurrentOutput };

constexpr qint64 LongestGap = 3000; // ms from one report of the position to the next

constexpr quint64 FirstSeek = 100; // user data of commands; properties have the numbers below

qint64 milliseconds(double seconds)
{
    return std::isfinite(seconds) ? qMax(0LL, std::llround(seconds * 1000)) : 0;
}

double numberIn(const mpv_event &reply)
{
    const auto *property = static_cast<const mpv_event_property *>(reply.data);
    if (reply.error < 0 || property->format != MPV_FORMAT_NODE)
        return NAN;
    const auto &value = *static_cast<const mpv_node *>(property->data);
    return value.format == MPV_FORMAT_FLAG  ? value.u.flag
        : value.format == MPV_FORMAT_INT64  ? double(value.u.int64)
        : value.format == MPV_FORMAT_DOUBLE ? value.u.double_
                                            : NAN;
}

// As a map: in a text the commas would separate options.
void limitProtocols(mpv_handle *handle)
{
    char whitelist[] = "protocol_whitelist", extensions[] = "allowed_extensions", all[] = "ALL";
    char *keys[] = {whitelist, extensions};
    mpv_node values[2];
    values[0].format = values[1].format = MPV_FORMAT_STRING;
    values[0].u.string = Protocols;
    values[1].u.string = all;
    mpv_node_list list{2, values, keys};
    mpv_node map;
    map.format = MPV_FORMAT_NODE_MAP;
    map.u.list = &list;
    Late::mpv_set_option(handle, "demuxer-lavf-o", MPV_FORMAT_NODE, &map);
}

// The program ends without those that hang.
QThreadPool *enders()
{
    static QThreadPool *const threads = [] {
        auto *made = new QThreadPool;
        made->setMaxThreadCount(32);
        qAddPostRoutine([] {
            constexpr int LongestMs = 2000;
            enders()->waitForDone(LongestMs);
        });
        return made;
    }();
    return threads;
}

} // namespace

void MediaEngine::endInBackground(std::function<void()> end)
{
    enders()->start(std::move(end));
}

void MediaEngine::loadLibrary()
{
    Late::mpv_error_string(0);
}

MediaEngine::MediaEngine(bool withPicture)
    : m_hasPicture(withPicture)
    , m_lastSeek(FirstSeek)
{
    std::setlocale(LC_NUMERIC, "C"); // libmpv insists on it, and Qt takes the user's when the program starts
    mpv_handle *handle = Late::mpv_create();
    if (!handle)
        return;
    m_handle.reset(handle,
        [](mpv_handle *player) { endInBackground([player] { Late::mpv_terminate_destroy(player); }); });
    for (const auto &[name, value] : Options)
        Late::mpv_set_option_string(handle, name, value);
    Late::mpv_set_option_string(handle, "vo", withPicture ? "libmpv" : "null");
    if (!withPicture)
        Late::mpv_set_option_string(handle, "vid", "no");
    limitProtocols(handle);
    if (const int error = Late::mpv_initialize(handle); error < 0) {
        qWarning() << "MediaEngine: no player:" << Late::mpv_error_string(error);
        m_handle.reset();
        return;
    }

    if (withPicture)
        Late::mpv_hook_add(handle, 0, "on_preloaded", 0);
    Late::mpv_observe_property(handle, TimePosition, "time-pos", MPV_FORMAT_DOUBLE);
    Late::mpv_observe_property(handle, Duration, "duration", MPV_FORMAT_DOUBLE);
    Late::mpv_observe_property(handle, Seekable, "seekable", MPV_FORMAT_FLAG);
    Late::mpv_observe_property(handle, EndReached, "eof-reached", MPV_FORMAT_FLAG);
    Late::mpv_observe_property(handle, LackOfBytes, "paused-for-cache", MPV_FORMAT_FLAG);
    Late::mpv_observe_property(handle, CurrentOutput, "current-ao", MPV_FORMAT_STRING);
    Late::mpv_set_wakeup_callback(
        handle, [](void *engine) { static_cast<MediaEngine *>(engine)->wakeUp(); }, this);
}

MediaEngine::~MediaEngine()
{
    if (m_handle)
        Late::mpv_set_wakeup_callback(handle(), nullptr, nullptr);
}

void MediaEngine::load(const QString &source)
{
    const QByteArray file = source.toUtf8();
    const char *command[] = {"loadfile", file.constData(), nullptr};
    Late::mpv_command_async(handle(), 0, command);
}

void MediaEngine::setPaused(bool paused)
{
    m_isPaused = paused;
    if (!paused && m_hasLostSound && !m_isAtEnd) { // the sound server may be back
        const char *command[] = {"ao-reload", nullptr};
        Late::mpv_command_async(handle(), 0, command);
    }
    int flag = paused;
    Late::mpv_set_property_async(handle(), 0, "pause", MPV_FORMAT_FLAG, &flag);
    if (!paused)
        lookForEnd();
}

void MediaEngine::seek(qint64 position)
{
    if (!m_isSeekable)
        return;
    const QByteArray seconds = QByteArray::number(position / 1000.0, 'f', 3);
    const char *command[] = {"seek", seconds.constData(), "absolute+exact", nullptr};
    m_isSeeking = true;
    m_position = position;
    Late::mpv_command_async(handle(), ++m_lastSeek, command);
    updateWaiting();
}

void MediaEngine::setVolume(int volume)
{
    double value = volume;
    Late::mpv_set_property_async(handle(), 0, "volume", MPV_FORMAT_DOUBLE, &value);
}

void MediaEngine::setSpeed(double speed)
{
    Late::mpv_set_property_async(handle(), 0, "speed", MPV_FORMAT_DOUBLE, &speed);
}

void MediaEngine::setRepeated(bool repeated)
{
    m_isRepeated = repeated;
    const char *value = repeated ? "inf" : "no";
    Late::mpv_set_property_async(handle(), 0, "loop-file", MPV_FORMAT_STRING, &value);
}

// --- What libmpv reports

void MediaEngine::ask(const std::vector<const char *> &properties, const Answer &then)
{
    m_questions[++m_lastQuestion] = {properties.size(), then, {}};
    for (const char *property : properties)
        Late::mpv_get_property_async(handle(), m_lastQuestion, property, MPV_FORMAT_NODE);
}

// They come in the order in which they were asked for.
void MediaEngine::onAnswer(quint64 question, double value)
{
    const auto asked = m_questions.find(question);
    asked->second.values.push_back(value);
    if (asked->second.values.size() < asked->second.count)
        return;
    const Question answered = std::move(asked->second);
    m_questions.erase(asked);
    answered.then(answered.values);
}

// Called on its threads.
void MediaEngine::wakeUp()
{
    if (!m_isWoken.exchange(true))
        QMetaObject::invokeMethod(this, &MediaEngine::processEvents, Qt::QueuedConnection);
}

void MediaEngine::processEvents()
{
    m_isWoken = false;
    const QPointer<MediaEngine> guard(this);
    while (guard) {
        const mpv_event *event = Late::mpv_wait_event(handle(), 0);
        switch (event->event_id) {
        case MPV_EVENT_NONE:
            return;
        case MPV_EVENT_PROPERTY_CHANGE: {
            const auto *property = static_cast<mpv_event_property *>(event->data);
            if (property->format != MPV_FORMAT_NONE)
                onPropertyChanged(event->reply_userdata, property->data);
            break;
        }
        case MPV_EVENT_GET_PROPERTY_REPLY:
            onAnswer(event->reply_userdata, numberIn(*event));
            break;
        case MPV_EVENT_COMMAND_REPLY:
            m_takenSeek = qMax(m_takenSeek, quint64(event->reply_userdata));
            break;
        case MPV_EVENT_HOOK:
            turnUpright();
            Late::mpv_hook_continue(handle(), static_cast<mpv_event_hook *>(event->data)->id);
            break;
        case MPV_EVENT_PLAYBACK_RESTART:
            onRestart();
            break;
        case MPV_EVENT_END_FILE: {
            const auto *end = static_cast<mpv_event_end_file *>(event->data);
            if (end->reason == MPV_END_FILE_REASON_ERROR) {
                emit failed(end->error);
                return;
            }
            break;
        }
        default:
            break;
        }
    }
}

// Phones film on their side, and note how far to turn it. The file is known now, and not yet decoded: the
// player does nothing but wait for this, and answers at once.
void MediaEngine::turnUpright()
{
    int64_t tracks = 0, degrees = 0;
    Late::mpv_get_property(handle(), "track-list/count", MPV_FORMAT_INT64, &tracks);
    for (int64_t track = 0; track < tracks && degrees == 0; ++track) {
        const QByteArray name = "track-list/" + QByteArray::number(qint64(track)) + "/demux-rotation";
        Late::mpv_get_property(handle(), name.constData(), MPV_FORMAT_INT64, &degrees);
    }
    const char *filter = degrees == 90 ? "lavfi=[transpose=clock]"
        : degrees == 180               ? "lavfi=[hflip,vflip]"
        : degrees == 270               ? "lavfi=[transpose=cclock]"
                                       : "";
    Late::mpv_set_property_string(handle(), "vf", filter);
}

void MediaEngine::onPropertyChanged(quint64 property, const void *value)
{
    switch (property) {
    case TimePosition:
        // Sound that stands is reported a little behind, by what the device has already taken.
        if (m_isReady && !m_isSeeking && (m_hasPicture || !m_isPaused))
            onMoved(milliseconds(*static_cast<const double *>(value)));
        break;
    case Duration:
        if (m_isReady)
            emit durationChanged(milliseconds(*static_cast<const double *>(value)));
        break;
    case Seekable:
        m_isSeekable = *static_cast<const int *>(value);
        break;
    case EndReached:
        m_isAtEnd = *static_cast<const int *>(value);
        if (m_isAtEnd && m_isReady && !m_isSeeking && !m_isRepeated)
            onEnd();
        break;
    case LackOfBytes:
        m_lacksBytes = *static_cast<const int *>(value);
        updateWaiting();
        break;
    case CurrentOutput: {
        const bool hasSound = qstrcmp(*static_cast<const char *const *>(value), "null") != 0;
        m_hasLostSound = !hasSound && (m_hadSound || m_hasLostSound);
        m_hadSound = hasSound;
        break;
    }
    }
}

void MediaEngine::updateWaiting()
{
    const bool isWaiting = m_lacksBytes || m_isSeeking;
    if (std::exchange(m_isWaiting, isWaiting) != isWaiting)
        emit waiting(isWaiting);
}

void MediaEngine::onMoved(qint64 position)
{
    if (position - m_position <= LongestGap) {
        moveTo(position);
        return;
    }
    ask({"eof-reached"}, [this, position](const std::vector<double> &isAtEnd) {
        if (isAtEnd[0] != 1 && !m_isSeeking) // else nothing more has come, and it calls that the end
            moveTo(position);
    });
}

void MediaEngine::moveTo(qint64 position)
{
    m_position = position;
    emit moved(position);
}

// It doesn't always tell of an end where it already was when it began to play.
void MediaEngine::lookForEnd()
{
    constexpr int SoonMs = 200;
    QTimer::singleShot(SoonMs, this, [this] {
        ask({"eof-reached"}, [this](const std::vector<double> &isAtEnd) {
            if (isAtEnd[0] == 1 && !m_isPaused && !m_isSeeking && !m_isAtEnd && !m_isRepeated)
                onEnd();
        });
    });
}

void MediaEngine::onEnd()
{
    ask({"duration", "stream-pos", "file-size"}, [this](const std::vector<double> &values) {
        if (m_isSeeking)
            return;
        if (isCutOff(values[0], values[1], values[2]))
            emit failed(MPV_ERROR_LOADING_FAILED);
        else
            emit ended();
    });
}

// The decoder takes it for the end of the file when the server has gone for good. Durations alone can be
// wrong, those of some sounds are mere guesses.
bool MediaEngine::isCutOff(double duration, double read, double size) const
{
    constexpr double NearlyAll = 0.95;
    const bool isWhole = read >= size * NearlyAll; // never of several files: they have no size
    return m_position <= milliseconds(duration) - LongestGap && !isWhole;
}

// Playing has begun, at the start or at the place of a seek.
void MediaEngine::onRestart()
{
    if (!m_isReady) {
        ask({"duration"}, [this](const std::vector<double> &duration) {
            if (!std::exchange(m_isReady, true))
                emit ready(milliseconds(duration[0]));
        });
        return;
    }
    if (!m_isSeeking || m_takenSeek != m_lastSeek)
        return;
    m_isSeeking = false;
    updateWaiting();
    if (!m_isPaused)
        lookForEnd();
    emit seeked();
}
