#pragma once

#include <functional>
#include <memory>
#include <mutex>

#include <QObject>

namespace kvo_async::internal {

// Brings one call to the thread of a context object: runs it at once when that is the current thread, else
// from that thread's event loop. The call is dropped when the context is gone before it runs.
//
// The context may die on its own thread while another thread sends. A signal that was connected beforehand is
// safe then, posting to the context is not.
class Courier final
{
public:
    // The context must live until the constructor returns; null drops the call.
    explicit Courier(QObject *context)
    {
        if (context)
            QObject::connect(
                &m_sender, &QObject::objectNameChanged, context, [parcel = m_parcel] { parcel->open(); });
    }

    void send(std::function<void()> call)
    {
        m_parcel->fill(std::move(call));
        m_sender.setObjectName(QStringLiteral("sent")); // emits objectNameChanged
    }

private:
    // Qt's event queue already orders the two threads; the lock shows it to the thread sanitizer too.
    class Parcel final
    {
    public:
        void fill(std::function<void()> &&call)
        {
            const std::lock_guard lock(m_mutex);
            m_call = std::move(call);
        }

        // What the call holds is released here, on the context's thread.
        void open()
        {
            std::function<void()> call;
            {
                const std::lock_guard lock(m_mutex);
                call.swap(m_call);
            }
            call();
        }

    private:
        std::mutex m_mutex;
        std::function<void()> m_call;
    };

    const std::shared_ptr<Parcel> m_parcel = std::make_shared<Parcel>();
    QObject m_sender;
};

} // namespace kvo_async::internal
