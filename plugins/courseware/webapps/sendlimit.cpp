#include "sendlimit.h"

#include <QDebug>

bool SendLimit::accepts(const QString &status, qint64 now)
{
    constexpr qint64 Second = 1000;
    if (status.size() > LongestStatus) {
        qWarning() << "send large status > 1MB";
        return false;
    }
    // A clock that was set back is no reason to refuse.
    if (m_sendTimes.size() >= MaxSendsPerSecond && now >= m_sendTimes.first()
        && now - m_sendTimes.first() <= Second) {
        qWarning() << "send too frequently, > 10 times/second";
        return false;
    }
    m_sendTimes.append(now);
    if (m_sendTimes.size() > MaxSendsPerSecond)
        m_sendTimes.removeFirst();
    return true;
}
