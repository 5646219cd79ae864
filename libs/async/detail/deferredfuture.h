#pragma once

#include <QException>
#include <QFuture>
#include <QFutureInterface>

namespace KvoFuture::Private {

// A running future that is settled by hand, on any thread; only the first time counts. It ends canceled when
// nobody is left who could complete it.
template <typename T>
class DeferredFuture final
{
public:
    DeferredFuture() { m_state.reportStarted(); }
    ~DeferredFuture() { cancel(); }

    DeferredFuture(const DeferredFuture &) = delete;
    DeferredFuture &operator=(const DeferredFuture &) = delete;

    QFuture<T> future() { return m_state.future(); }
    bool isFinished() const { return m_state.isFinished(); }

    // Takes the value, or nothing when T is void.
    template <typename... Value>
    void complete(const Value &...value)
    {
        m_state.reportFinished(&value...);
    }

    void cancel()
    {
        if (isFinished())
            return;
        m_state.reportCanceled();
        m_state.reportFinished();
    }

    // Ends canceled, and throws the exception at whoever asks for the result.
    void fail(const QException &exception)
    {
        m_state.reportException(exception);
        m_state.reportFinished();
    }

    void setProgress(int minimum, int maximum, int value)
    {
        m_state.setProgressRange(minimum, maximum);
        m_state.setProgressValue(value);
    }

private:
    QFutureInterface<T> m_state;
};

} // namespace KvoFuture::Private
