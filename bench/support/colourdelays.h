#pragma once

#include "result.h"

#include <QColor>
#include <QJsonArray>

#include <vector>

// How long changes take to another screen. Each is a colour of its own.
struct ColourChange
{
    QColor colour;
    double time; // ms since the epoch

    static QColor colourOf(int round) // of up to 100
    {
        return QColor((round * 2 + 40) % 256, 255 - round * 2, 128);
    }
};

// 0: it hasn't come. Coding changes colours a little. seen: see ColourClock.
inline double delayOf(const ColourChange &change, const QJsonArray &seen)
{
    for (const QJsonValue &sight : seen) {
        const double time = sight.toArray().first().toDouble();
        const QColor colour(sight.toArray().last().toString());
        const int distance = qAbs(colour.red() - change.colour.red())
            + qAbs(colour.green() - change.colour.green()) + qAbs(colour.blue() - change.colour.blue());
        if (distance <= 3 && time >= change.time)
            return time - change.time;
    }
    return 0;
}

// False: too few have come, or too late.
inline bool reportDelays(const char *name, std::vector<double> delays, double medianMs, double slowestMs)
{
    const size_t all = delays.size();
    delays.erase(std::remove(delays.begin(), delays.end(), 0.0), delays.end());
    if (delays.size() < all * 9 / 10 || delays.empty()) {
        std::printf("%s: only %zu of %zu changes arrived\n", name, delays.size(), all);
        return false;
    }
    const double usual = median(delays), slow = quantile(delays, 0.95);
    return printResult(usual <= medianMs && slow <= slowestMs,
        "%s: median %.0f ms, 95 of 100 within %.0f ms; at most %.0f and %.0f", name, usual, slow, medianMs,
        slowestMs);
}
