/*
 * Refuses texts that are too long and sends that follow too fast, measured by the times of the
 * last accepted ones.
 */
#include "sendlimit.h"

#include <QDebug>

bool SendLimit::isTooLong(const QString &status)
{
    const bool isTooLong = status.size() > LongestStatus;
    if (isTooLong)
        qWarning() << "send large status > 1MB";
    return isTooLong;
}

bool SendLimit::accepts(qint64 now)
{
    // Ten sends from 0 to 900 ms block one at 1000, but not one at 1001. Refused tries aren't
    // recorded and so don't lengthen the wait.
    constexpr qint64 Second = 1000;
    // A clock that was set back is no reason to refuse.
    if (m_sendTimes.size() >= MaxSendsPerSecond && now >= m_sendTimes.first()
        && now - m_sendTimes.first() <= Second)
        return false;
    m_sendTimes.append(now);
    if (m_sendTimes.size() > MaxSendsPerSecond)
        m_sendTimes.removeFirst();
    return true;
}
