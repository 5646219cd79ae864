#pragma once

#include <QRect>
#include <QString>
#include <QVector>

// "800x600,400x300": the sizes in it that make sense, in reference units.
QVector<QSize> splitSize(const QString &list);

// Where a window of that size opens that was to begin at that corner: its buttons lie in the classroom. All
// in reference units.
QRect openingArea(QPoint corner, const QSize &size);

// Keeps an application from flooding the class.
class SendLimit final
{
public:
    static constexpr int LongestStatus = 0x100000; // characters
    static constexpr int MaxSendsPerSecond = 10;

    bool accepts(const QString &status, qint64 now); // ms since the epoch

private:
    QVector<qint64> m_sendTimes; // of the last ones, the oldest first
};
