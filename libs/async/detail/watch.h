#pragma once

#include <functional>
#include <memory>

#include <QFuture>
#include <QFutureWatcher>
#include <QThread>

namespace KvoFuture::Private {

struct Reports final
{
    std::function<void()> finished;
    std::function<void()> canceled;
    std::function<void()> progressed = [] {};
};

// Reports from the event loop of the context's thread how the future gets on and, once, how it ends. The
// watcher lives on that thread too and dies with the context. A context of another thread must live until
// this call returns.
inline void watch(const QFuture<void> &future, QObject *context, std::shared_ptr<const Reports> reports)
{
    if (context->thread() != QThread::currentThread()) {
        QMetaObject::invokeMethod(
            context, [=] { watch(future, context, reports); }, Qt::QueuedConnection);
        return;
    }

    auto watcher = new QFutureWatcher<void>(context);
    const auto settle = [=] {
        watcher->disconnect(); // it may be canceled after that, while an event loop runs in the callback
        watcher->deleteLater();
        (future.isCanceled() ? reports->canceled : reports->finished)();
    };
    QObject::connect(watcher, &QFutureWatcherBase::finished, settle);
    QObject::connect(watcher, &QFutureWatcherBase::canceled, settle);
    QObject::connect(watcher, &QFutureWatcherBase::progressValueChanged, [=] { reports->progressed(); });
    QObject::connect(watcher, &QFutureWatcherBase::progressRangeChanged, [=] { reports->progressed(); });
    watcher->setFuture(future);
}

inline void watch(const QFuture<void> &future, QObject *context, Reports reports)
{
    watch(future, context, std::make_shared<const Reports>(std::move(reports)));
}

} // namespace KvoFuture::Private
