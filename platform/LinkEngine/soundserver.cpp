/*
 * Keeps one PulseAudio connection alive for its clients, on the thread of the library's main loop.
 * Changes of the context's state drive it: when ready, clients get the context to make streams on;
 * when it fails, they give them up and a timer connects anew. The lock guards the set of clients
 * and the context, and callbacks run with it held.
 */
#include "soundserver.h"

#include <pulse/context.h>
#include <pulse/stream.h>
#include <pulse/thread-mainloop.h>
#include <pulse/timeval.h>

namespace {

constexpr int RetryMs = 1000;

} // namespace

SoundServer::Lock::Lock(const SoundServer &server)
    : m_loop(server.m_loop)
{
    pa_threaded_mainloop_lock(m_loop);
}

SoundServer::Lock::~Lock()
{
    pa_threaded_mainloop_unlock(m_loop);
}

std::shared_ptr<SoundServer> SoundServer::instance()
{
    static std::weak_ptr<SoundServer> last; // used on the GUI thread only
    // Held weakly: the connection closes with its last user, and the next one opens another.
    std::shared_ptr<SoundServer> server = last.lock();
    if (!server) {
        server.reset(new SoundServer);
        last = server;
    }
    return server;
}

SoundServer::SoundServer()
    : m_loop(pa_threaded_mainloop_new())
{
    // Before the thread runs, so no lock is needed yet.
    connect();
    pa_threaded_mainloop_start(m_loop);
}

SoundServer::~SoundServer()
{
    // The thread must stand still before the context goes, and this must be called without the
    // lock, or it would wait for itself. Without its callback, disconnecting can't start a retry.
    pa_threaded_mainloop_stop(m_loop);
    pa_context_set_state_callback(m_context, nullptr, nullptr);
    pa_context_disconnect(m_context);
    pa_context_unref(m_context);
    pa_threaded_mainloop_free(m_loop);
}

void SoundServer::connect()
{
    // On a retry the failed context is still held; a context can't be connected twice, so a new
    // one replaces it.
    if (m_context)
        pa_context_unref(m_context);
    m_context = pa_context_new(pa_threaded_mainloop_get_api(m_loop), "classroom");
    pa_context_set_state_callback(
        m_context, [](pa_context *, void *server) { static_cast<SoundServer *>(server)->onStateChanged(); },
        this);
    pa_context_connect(m_context, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr); // fails by its state too
}

void SoundServer::onStateChanged()
{
    const pa_context_state_t state = pa_context_get_state(m_context);
    if (state == PA_CONTEXT_READY) {
        for (Client *client : m_clients)
            client->onConnected(m_context);
    } else if (!PA_CONTEXT_IS_GOOD(state)) {
        for (Client *client : m_clients)
            client->onLost();
        // A timer on the loop waits without blocking its thread. It fires once and must be freed
        // by hand.
        pa_mainloop_api *api = pa_threaded_mainloop_get_api(m_loop);
        timeval time;
        pa_timeval_add(pa_gettimeofday(&time), RetryMs * PA_USEC_PER_MSEC);
        const auto retry = [](pa_mainloop_api *api, pa_time_event *event, const timeval *, void *server) {
            api->time_free(event);
            static_cast<SoundServer *>(server)->connect();
        };
        api->time_new(api, &time, retry, this);
    }
}

void SoundServer::add(Client *client)
{
    const Lock lock(*this);
    m_clients.insert(client);
    // A client that comes after the connection stands would otherwise miss the call from
    // onStateChanged().
    if (pa_context_get_state(m_context) == PA_CONTEXT_READY)
        client->onConnected(m_context);
}

void SoundServer::remove(Client *client)
{
    const Lock lock(*this);
    m_clients.erase(client);
}

void SoundServer::end(pa_stream *&stream)
{
    if (!stream)
        return;
    // Callbacks go first, since disconnecting changes the state and would call into a client that
    // may be in its destructor. The pointer is cleared for the caller, so a second call does
    // nothing.
    pa_stream_set_state_callback(stream, nullptr, nullptr);
    pa_stream_set_read_callback(stream, nullptr, nullptr);
    pa_stream_set_write_callback(stream, nullptr, nullptr);
    pa_stream_disconnect(stream);
    pa_stream_unref(stream);
    stream = nullptr;
}
