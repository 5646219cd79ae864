/*
 * Turns a text into window sizes, fits a window into the width of the classroom and decides
 * whether a text may be sent now.
 */
#include "webappvalues.h"

#include <QDebug>

namespace {

constexpr double LargestSide = 1280; // the width of every classroom

int side(const QString &text)
{
    return int(qBound(0.0, text.toDouble(), LargestSide)); // 0 for what is no number
}

} // namespace

QVector<QSize> splitSize(const QString &list)
{
    QVector<QSize> sizes;
    for (const QString &entry : list.split(QLatin1Char(','))) {
        const QStringList sides = entry.split(QLatin1Char('x'));
        // "800x600,400,0x300" gives only 800x600: the second entry has one side, the third is
        // empty.
        const QSize size = sides.size() == 2 ? QSize(side(sides[0]), side(sides[1])) : QSize();
        if (!size.isEmpty())
            sizes.append(size);
    }
    return sizes;
}

QRect openingArea(QPoint corner, const QSize &size)
{
    // The inner qMax keeps the upper limit from falling below 0 for a window wider than the
    // classroom.
    corner.setX(qBound(0, corner.x(), qMax(0, int(LargestSide) - size.width())));
    return {corner, size};
}

bool SendLimit::accepts(const QString &status, qint64 now)
{
    constexpr qint64 Second = 1000;
    // Exactly LongestStatus characters still pass. A text refused here takes none of the ten
    // places, as its time isn't recorded.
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
