#include "soundserver.h"

#include <pulse/context.h>
#include <pulse/thread-mainloop.h>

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
    std::shared_ptr<SoundServer> server = last.lock();
    if (!server || server->isLost()) {
        server.reset(new SoundServer);
        last = server;
    }
    return server;
}

SoundServer::SoundServer()
    : m_loop(pa_threaded_mainloop_new())
    , m_context(pa_context_new(pa_threaded_mainloop_get_api(m_loop), "classroom"))
{
    pa_context_set_state_callback(m_context, &SoundServer::onStateChanged, this);
    if (pa_context_connect(m_context, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr) == 0)
        pa_threaded_mainloop_start(m_loop);
}

SoundServer::~SoundServer()
{
    pa_threaded_mainloop_stop(m_loop);
    pa_context_set_state_callback(m_context, nullptr, nullptr);
    pa_context_disconnect(m_context);
    pa_context_unref(m_context);
    pa_threaded_mainloop_free(m_loop);
}

bool SoundServer::isLost() const
{
    const Lock lock(*this);
    return !PA_CONTEXT_IS_GOOD(pa_context_get_state(m_context));
}

void SoundServer::onStateChanged(pa_context *context, void *server)
{
    if (pa_context_get_state(context) != PA_CONTEXT_READY)
        return;
    for (Client *client : static_cast<SoundServer *>(server)->m_clients)
        client->onConnected(context);
}

void SoundServer::add(Client *client)
{
    const Lock lock(*this);
    m_clients.insert(client);
    if (pa_context_get_state(m_context) == PA_CONTEXT_READY)
        client->onConnected(m_context);
}

void SoundServer::remove(Client *client)
{
    const Lock lock(*this);
    m_clients.erase(client);
}
