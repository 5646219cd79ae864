#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <utility>

#include <QObject>
#include <QThread>

namespace kvo_async::internal {

// Runs a call on the thread of an object, which may die on that thread at any time, also while another thread
// is about to post to it: a QPointer alone would not keep the two apart.
class Context final
{
public:
    // The object must live until the constructor returns. It may be null: nothing runs then.
    explicit Context(QObject *object)
    {
        if (!object)
            return;
        m_link->object = object;
        m_connection = QObject::connect(object, &QObject::destroyed, [link = m_link] {
            const std::lock_guard lock(link->mutex);
            link->object = nullptr;
        });
    }

    ~Context()
    {
        const std::lock_guard lock(m_link->mutex);
        if (m_link->object)
            QObject::disconnect(m_connection);
    }

    Context(const Context &) = delete;
    Context &operator=(const Context &) = delete;

    // At once when the object lives on the current thread, else from its event loop; not at all when it dies
    // first. A posted call is released on the object's thread, with all that it holds.
    void run(std::function<void()> call) const
    {
        {
            const std::lock_guard lock(m_link->mutex);
            if (!m_link->object)
                return;
            if (m_link->object->thread() != QThread::currentThread()) {
                const auto posted = std::make_shared<std::function<void()>>(std::move(call));
                QMetaObject::invokeMethod(
                    m_link->object, [posted] { std::exchange(*posted, nullptr)(); }, Qt::QueuedConnection);
                return;
            }
        }
        call();
    }

private:
    struct Link
    {
        std::mutex mutex;
        QObject *object = nullptr;
    };

    const std::shared_ptr<Link> m_link = std::make_shared<Link>();
    QMetaObject::Connection m_connection;
};

} // namespace kvo_async::internal
