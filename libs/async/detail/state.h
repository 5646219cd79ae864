#pragma once

#include "../try.h"

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>

namespace kvo_async::internal {

// What a promise and its future share. Any thread may call it; continuations and callbacks run outside its
// lock.
template <typename T>
class State final : public std::enable_shared_from_this<State<T>>
{
public:
    using Continuation = std::function<void(Try<T> &&)>;
    using TimeoutCallback = std::function<void()>;
    using TimeoutForwarder = std::function<void(TimeoutCallback &&)>;

    // False from the second call on.
    bool retrieve() { return !m_retrieved.exchange(true); }

    // Only the first result counts. One that comes after a time-out is dropped by the first state of a chain,
    // and still passed on by the later ones.
    void settle(Try<T> &&result)
    {
        Continuation continuation;
        {
            const std::lock_guard lock(m_mutex);
            if (isRoot() && m_progress != Progress::None)
                return;
            m_progress = Progress::Done;
            if (!m_continuation) {
                m_result = std::move(result);
                return;
            }
            continuation = std::move(m_continuation);
        }
        continuation(std::move(result));
    }

    // To be called once. The continuation runs at once when the result is there. Otherwise a time-out of
    // `next`, the state that the continuation will settle, comes back to this one.
    void attach(Continuation continuation, State<void> &next)
    {
        {
            const std::lock_guard lock(m_mutex);
            if (m_progress == Progress::Timeout)
                throw std::runtime_error("Wrong state : Timeout");
            if (m_progress == Progress::None) {
                next.setTimeoutForwarder([previous = this->weak_from_this()](TimeoutCallback &&callback) {
                    if (const auto state = previous.lock())
                        state->timeOut(std::move(callback));
                });
                m_continuation = std::move(continuation);
                return;
            }
        }
        continuation(std::move(m_result)); // done: nobody else touches the result any more
    }

    // To be called before others know this state.
    void setTimeoutForwarder(TimeoutForwarder forwarder) { m_timeoutForwarder = std::move(forwarder); }

    // Marks the chain up to its first state as timed out and runs the callback there. A state that has its
    // result, or was marked before, stops the mark and drops the callback.
    void timeOut(TimeoutCallback &&callback)
    {
        {
            const std::lock_guard lock(m_mutex);
            if (m_progress != Progress::None)
                return;
            m_progress = Progress::Timeout;
        }
        if (isRoot())
            callback();
        else
            m_timeoutForwarder(std::move(callback));
    }

private:
    enum class Progress { None, Timeout, Done };

    bool isRoot() const { return !m_timeoutForwarder; }

    std::mutex m_mutex;
    Try<T> m_result;
    Continuation m_continuation;
    Progress m_progress = Progress::None;
    TimeoutForwarder m_timeoutForwarder; // none in the first state of a chain
    std::atomic<bool> m_retrieved = false;
};

} // namespace kvo_async::internal
