/*
 * Follows the default output device of the PulseAudio server. Once connected, Server subscribes to
 * changes and asks for the current default; after each event it asks again. The answers arrive on
 * the main loop's thread and are queued to the thread of KvoSpeaker, where setDefaultDevice()
 * compares them and emits the signal.
 */
#include "kvospeaker.h"

#include <pulse/context.h>
#include <pulse/introspect.h>
#include <pulse/subscribe.h>
#include <pulse/thread-mainloop.h>

// Listens to the sound server on a thread of its own. Without a server nothing is ever heard.
class KvoSpeaker::Server final
{
    Q_DISABLE_COPY(Server)

public:
    explicit Server(KvoSpeaker *speaker)
        : m_speaker(speaker)
        , m_loop(pa_threaded_mainloop_new())
        , m_context(pa_context_new(pa_threaded_mainloop_get_api(m_loop), "classroom"))
    {
        // Both callbacks are set before the loop starts, so no state is missed and the context
        // needs no lock yet.
        pa_context_set_state_callback(m_context, &Server::onStateChanged, this);
        pa_context_set_subscribe_callback(m_context, &Server::onEvent, this);
        // PA_CONTEXT_NOAUTOSPAWN keeps this from starting a server where none runs. If connecting
        // fails at once, the loop never starts.
        if (pa_context_connect(m_context, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr) == 0)
            pa_threaded_mainloop_start(m_loop);
    }

    ~Server()
    {
        // Waits for the loop's thread to end, so from here on no callback can run beside the
        // destructor, and the context can be taken apart without the lock.
        pa_threaded_mainloop_stop(m_loop);
        pa_context_disconnect(m_context);
        pa_context_unref(m_context);
        pa_threaded_mainloop_free(m_loop);
    }

private:
    static void onStateChanged(pa_context *context, void *server)
    {
        // Called for each step of connecting and also when the connection ends; requests can be
        // made only in the ready state.
        if (pa_context_get_state(context) != PA_CONTEXT_READY)
            return;
        pa_operation_unref(pa_context_subscribe(context, PA_SUBSCRIPTION_MASK_SERVER, nullptr, nullptr));
        askForDefault(context, server);
    }

    static void onEvent(pa_context *context, pa_subscription_event_type_t, uint32_t, void *server)
    {
        // The event does not carry the new device, and may be about something else in the server;
        // setDefaultDevice() sorts out answers that change nothing.
        askForDefault(context, server);
    }

    static void askForDefault(pa_context *context, void *server)
    {
        pa_operation_unref(pa_context_get_server_info(context, &Server::onInfo, server));
    }

    static void onInfo(pa_context *, const pa_server_info *info, void *server)
    {
        if (!info)
            return;
        KvoSpeaker *const speaker = static_cast<Server *>(server)->m_speaker;
        // Copied here, because info is valid only during this callback.
        const QString device = QString::fromUtf8(info->default_sink_name ? info->default_sink_name : "");
        QMetaObject::invokeMethod(
            speaker, [speaker, device] { speaker->setDefaultDevice(device); }, Qt::QueuedConnection);
    }

    KvoSpeaker *const m_speaker;
    pa_threaded_mainloop *const m_loop;
    pa_context *const m_context;
};

KvoSpeaker::KvoSpeaker(QObject *parent)
    : QObject(parent)
    , m_server(std::make_unique<Server>(this))
{ }

KvoSpeaker::~KvoSpeaker() = default;

void KvoSpeaker::setDefaultDevice(const QString &device)
{
    // The first answer only fills the field. After that, going from one device to another emits
    // once, and the same name again emits nothing.
    const QString before = std::exchange(m_defaultDevice, device);
    if (!before.isNull() && before != device)
        emit systemDefaultDeviceChanged(before, device);
}
