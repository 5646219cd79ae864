#pragma once

#include <QList>
#include <QObject>
#include <QPointer>
#include <QSharedPointer>

#include <functional>

// One job of a scheduler. It has ended when its owner reports so, or when its context is gone.
struct ScheduledPayloadPod
{
    ScheduledPayloadPod(QString name, std::function<void()> start, std::function<void()> abort,
        const QPointer<QObject> &context)
        : name(std::move(name))
        , start(std::move(start))
        , abort(std::move(abort))
        , context(context)
    { }

    const QString name; // for logs
    const std::function<void()> start;
    const std::function<void()> abort; // called for running jobs when the scheduler goes
    const QPointer<QObject> context; // never null
};

// Runs jobs in the order in which they came, a limited number of them side by side. GUI thread only.
class PayloadScheduler final : public QObject
{
    Q_OBJECT

public:
    using Payload = QSharedPointer<ScheduledPayloadPod>;

    explicit PayloadScheduler(int atOnce, QObject *parent = nullptr);
    ~PayloadScheduler() override;

    void addPayload(const Payload &payload); // started from the event loop, never inside this call
    void finishPayload(const Payload &payload); // harmless twice, and for one that has not begun

private:
    void startNext();

    const int m_atOnce;
    QList<Payload> m_waiting;
    QList<Payload> m_running;
};
