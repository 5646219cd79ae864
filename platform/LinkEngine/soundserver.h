#pragma once

#include <QtGlobal>

#include <memory>
#include <set>

struct pa_context;
struct pa_stream;
struct pa_threaded_mainloop;

// A connection to the sound server, with a thread of its own. Without a server all is silent until there is
// one.
class SoundServer final
{
    Q_DISABLE_COPY(SoundServer)

public:
    class Client
    {
    public:
        // With the lock held. A server that starts anew is another one: streams end with theirs.
        virtual void onConnected(pa_context *context) = 0;
        virtual void onLost() = 0;

    protected:
        ~Client() = default;
    };

    // Needed for each call of the server's library but in its callbacks, where it is held.
    class Lock final
    {
        Q_DISABLE_COPY(Lock)

    public:
        explicit Lock(const SoundServer &server);
        ~Lock();

    private:
        pa_threaded_mainloop *const m_loop;
    };

    // One for all.
    static std::shared_ptr<SoundServer> instance();
    ~SoundServer();

    void add(Client *client); // hears at once if the connection stands
    void remove(Client *client);
    static void end(pa_stream *&stream); // with the lock held. None: nothing happens

private:
    SoundServer();
    void connect();
    void onStateChanged();

    pa_threaded_mainloop *const m_loop;
    pa_context *m_context = nullptr;
    std::set<Client *> m_clients;
};
