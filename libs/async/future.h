#pragma once

#include "detail/context.h"
#include "detail/state.h"

#include <optional>
#include <type_traits>
#include <vector>

#include <QPointer>

// Results that arrive later, handed to the thread of whoever waits for them.
//
//     // The producer keeps the promise and settles it once, on any thread.
//     kvo_async::Promise<QByteArray> promise;
//     kvo_async::Future<QByteArray> download = promise.getFuture();
//
//     // The window reads it on its own thread. Should it close first, the function is dropped.
//     download.then(this, [this](const QByteArray &bytes) { show(bytes); });
//
//     promise.setValue(bytes);
//
// A future takes one continuation. Dropping a future, also the one that then() returns, stops nothing.
namespace kvo_async {

template <typename T>
class Future final
{
public:
    explicit Future(std::shared_ptr<internal::State<T>> state)
        : m_state(std::move(state))
    { }

    // Runs f with the value on the context's thread: inside this call or the settling one when that is the
    // current thread, else from the event loop. An error skips f and goes to the returned future, as does an
    // error derived from std::exception that f throws. When the context dies first, f never runs and the
    // returned future stays pending. A context of another thread must live until this call returns.
    template <typename F>
    Future<void> then(QPointer<QObject> context, F f);

    // For those who time a chain out, from its last future.
    const std::shared_ptr<internal::State<T>> &state() const { return m_state; }

private:
    std::shared_ptr<internal::State<T>> m_state;
};

// Copies share one state, which takes the first result only.
template <typename T>
class Promise final
{
public:
    using Value = std::conditional_t<std::is_void_v<T>, std::monostate, T>;

    // Once; throws std::runtime_error after that.
    Future<T> getFuture() const
    {
        if (!m_state->retrieve())
            throw std::runtime_error("Future already retrieved");
        return Future<T>(m_state);
    }

    void setValue(Try<T> &&result) const { m_state->settle(std::move(result)); }
    void setValue(Value value) const { setValue(Try<T>(std::move(value))); }
    void setException(std::exception_ptr error) const { setValue(Try<T>(std::move(error))); }

private:
    std::shared_ptr<internal::State<T>> m_state = std::make_shared<internal::State<T>>();
};

// Gives one value to any number of futures, taken before or after it is set.
template <typename T>
class SharedPromise final
{
public:
    Future<T> getFuture()
    {
        const Promise<T> promise;
        const std::lock_guard lock(m_mutex);
        if (m_value)
            promise.setValue(*m_value);
        else
            m_waiting.push_back(promise);
        return promise.getFuture();
    }

    // Once; throws std::runtime_error after that.
    void setValue(T value)
    {
        std::vector<Promise<T>> waiting;
        {
            const std::lock_guard lock(m_mutex);
            if (m_value)
                throw std::runtime_error("Future already retrieved");
            m_value = value;
            waiting.swap(m_waiting);
        }
        for (const Promise<T> &promise : waiting)
            promise.setValue(value);
    }

private:
    std::mutex m_mutex;
    std::optional<T> m_value;
    std::vector<Promise<T>> m_waiting;
};

template <typename T>
template <typename F>
Future<void> Future<T>::then(QPointer<QObject> context, F f)
{
    const Promise<void> next;
    Future<void> nextFuture = next.getFuture();

    // Type-erased, so that moving it to the context's thread leaves no copy of f behind.
    typename internal::State<T>::Continuation run = [f = std::move(f), next](Try<T> &&result) mutable {
        Try<void> outcome;
        try {
            if constexpr (std::is_void_v<T>) {
                result.value();
                f();
            } else {
                f(std::move(result.value()));
            }
        } catch (const std::exception &) {
            outcome = Try<void>(std::current_exception());
        }
        next.setValue(std::move(outcome));
    };

    const auto home = std::make_shared<internal::Context>(context);
    m_state->attach(
        [home, run = std::move(run)](Try<T> &&result) mutable {
            home->run(
                [run = std::move(run), result = std::move(result)]() mutable { run(std::move(result)); });
        },
        *nextFuture.state());
    return nextFuture;
}

} // namespace kvo_async
