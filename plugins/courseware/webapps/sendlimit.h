#pragma once

#include <QString>
#include <QVector>

// Keeps an application from flooding the class.
class SendLimit final
{
public:
    static constexpr int LongestStatus = 0x100000; // characters
    static constexpr int MaxSendsPerSecond = 10;

    static bool isTooLong(const QString &status);
    bool accepts(qint64 now); // ms since the epoch

private:
    QVector<qint64> m_sendTimes; // of the last ones, the oldest first
};
