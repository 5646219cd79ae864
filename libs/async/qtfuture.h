#pragma once

#include "detail/combinedfuture.h"

// Qt's futures with callbacks: observe them, complete them by hand, combine them.
//
//     // Makes a future of a call that answers through a callback. Dropped unanswered, it ends canceled.
//     QFuture<QString> upload(const QString &path)
//     {
//         const auto url = KvoFuture::deferred<QString>();
//         startUpload(path, [url](const QString &answer) { url.complete(answer); });
//         return url.future();
//     }
//
//     // Both callbacks run on the window's thread, and neither once the window is gone.
//     KvoFuture::observe(upload(path)).subscribe(
//         this, [this](const QString &url) { show(url); }, [this] { showFailure(); });
//
//     // Runs on the GUI thread when both are there; not at all when one of them is canceled.
//     KvoFuture::combine().combine(first).combine(second).subscribe(
//         [=] { join(first.result(), second.result()); });
namespace KvoFuture {

namespace Private {

// The returned future finishes when onCompleted has run. Canceling either future cancels the other.
inline QFuture<void> subscribe(QFuture<void> source, QObject *context, std::function<void()> onCompleted,
    std::function<void()> onCanceled)
{
    const auto result = std::make_shared<DeferredFuture<void>>();
    const auto copyProgress = [=] {
        result->setProgress(source.progressMinimum(), source.progressMaximum(), source.progressValue());
    };
    copyProgress();

    const auto cancelOnce = [once = std::make_shared<std::function<void()>>(std::move(onCanceled))] {
        if (const auto canceled = std::exchange(*once, nullptr))
            canceled();
    };
    const auto cancelResult = [=] {
        cancelOnce();
        result->cancel();
    };
    const auto complete = [=, onCompleted = std::move(onCompleted)] {
        if (result->future().isCanceled())
            return cancelResult();
        try {
            onCompleted();
            result->complete();
        } catch (const QException &exception) {
            result->fail(exception);
        } catch (...) {
            result->fail(QUnhandledException());
        }
    };
    const auto cancelSource = [=]() mutable {
        cancelOnce();
        if (!source.isFinished())
            source.cancel();
    };
    watch(source, context, Reports{complete, cancelResult, copyProgress});
    watch(result->future(), context, Reports{[] {}, cancelSource});
    return result->future();
}

} // namespace Private

template <typename T>
class Observable
{
public:
    explicit Observable(QFuture<T> future)
        : m_future(std::move(future))
    { }

    QFuture<T> future() const { return m_future; }

    // onCompleted takes the first result or nothing. One of the callbacks runs, once, from the event loop of
    // the context's thread, and none when the context is gone. A context of another thread must live until
    // this call returns. The returned future finishes after onCompleted; canceling it cancels the observed
    // one.
    template <typename Completed, typename Canceled>
    Observable<void> subscribe(QObject *context, Completed onCompleted, Canceled onCanceled) const
    {
        auto complete = [future = m_future, onCompleted = std::move(onCompleted)]() mutable {
            if constexpr (std::is_invocable_v<Completed>)
                onCompleted();
            else
                onCompleted(future.result());
        };
        return Observable<void>(
            Private::subscribe(m_future, context, std::move(complete), std::move(onCanceled)));
    }

    // On the GUI thread.
    template <typename Completed, typename Canceled>
    Observable<void> subscribe(Completed onCompleted, Canceled onCanceled) const
    {
        return subscribe(QCoreApplication::instance(), std::move(onCompleted), std::move(onCanceled));
    }

    template <typename Completed>
    Observable<void> subscribe(Completed onCompleted) const
    {
        return subscribe(std::move(onCompleted), [] {});
    }

private:
    QFuture<T> m_future;
};

template <typename T>
Observable<T> observe(const QFuture<T> &future)
{
    return Observable<T>(future);
}

// A future that its holder completes, on any thread. Copies share it; when the last one goes first, it ends
// canceled.
template <typename T>
class Deferred final : public Observable<T>
{
public:
    Deferred()
        : Deferred(std::make_shared<Private::DeferredFuture<T>>())
    { }

    // Only the first value counts.
    void complete(const T &value) const { m_deferred->complete(value); }

private:
    explicit Deferred(std::shared_ptr<Private::DeferredFuture<T>> deferred)
        : Observable<T>(deferred->future())
        , m_deferred(std::move(deferred))
    { }

    std::shared_ptr<Private::DeferredFuture<T>> m_deferred;
};

template <typename T>
Deferred<T> deferred()
{
    return Deferred<T>();
}

enum CombinatorMode {
    FailFast, // canceled as soon as one member is
    AllSettled, // waits for all members first
};

// Completes, without a result of its own, when all members have. While a copy of the combinator is held, a
// member that is canceled takes the others with it; canceling the combined future always does.
class Combinator final : public Observable<void>
{
public:
    explicit Combinator(CombinatorMode mode)
        : Combinator(Private::CombinedFuture::create(mode == AllSettled))
    { }

    // Ignored when the combination has settled.
    template <typename T>
    Combinator combine(const QFuture<T> &future) const
    {
        m_combined->addFuture(future);
        return *this;
    }

private:
    explicit Combinator(std::shared_ptr<Private::CombinedFuture> combined)
        : Observable<void>(combined->future())
        , m_combined(std::move(combined))
    { }

    std::shared_ptr<Private::CombinedFuture> m_combined;
};

inline Combinator combine(CombinatorMode mode = FailFast)
{
    return Combinator(mode);
}

} // namespace KvoFuture
