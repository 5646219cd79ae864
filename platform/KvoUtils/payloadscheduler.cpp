/*
 * Jobs move from m_waiting to m_running, and leave when their owner reports the end or their
 * context is destroyed. Each arrival and each freed place queues a startNext(), which fills the
 * places in order.
 */
#include "payloadscheduler.h"

PayloadScheduler::PayloadScheduler(int atOnce, QObject *parent)
    : QObject(parent)
    , m_atOnce(qMax(1, atOnce))
{ }

PayloadScheduler::~PayloadScheduler()
{
    for (const Payload &payload : qAsConst(m_running)) {
        if (payload->context && payload->abort)
            payload->abort();
    }
}

void PayloadScheduler::addPayload(const Payload &payload)
{
    m_waiting.append(payload);
    // Weak, so that the connection doesn't keep a finished job and its functions alive as long as
    // the context.
    connect(payload->context, &QObject::destroyed, this, [this, job = payload.toWeakRef()] {
        if (const Payload payload = job.toStrongRef())
            finishPayload(payload);
    });
    QMetaObject::invokeMethod(this, &PayloadScheduler::startNext, Qt::QueuedConnection);
}

void PayloadScheduler::finishPayload(const Payload &payload)
{
    m_waiting.removeOne(payload);
    if (m_running.removeOne(payload))
        QMetaObject::invokeMethod(this, &PayloadScheduler::startNext, Qt::QueuedConnection);
}

void PayloadScheduler::startNext()
{
    const QPointer<PayloadScheduler> guard(this); // a job may end whoever asked for it
    while (guard && !m_waiting.isEmpty() && m_running.size() < m_atOnce) {
        const Payload payload = m_waiting.takeFirst();
        // Listed before it starts, so that a job which finishes inside start() is found and
        // removed.
        m_running.append(payload);
        payload->start();
    }
}
