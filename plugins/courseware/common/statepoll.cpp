#include "statepoll.h"

StatePoll::StatePoll(int intervalMs, Ask ask, QObject *owner)
    : QObject(owner)
    , m_intervalMs(intervalMs)
    , m_ask(std::move(ask))
{
    m_timer.setSingleShot(true);
    connect(&m_timer, &QTimer::timeout, this, [this] {
        m_sinceQuestion.start();
        m_ask(this);
    });
    m_timer.start(m_intervalMs);
}

void StatePoll::goOn()
{
    m_timer.start(int(qMax<qint64>(0, m_intervalMs - m_sinceQuestion.elapsed())));
}
