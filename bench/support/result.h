#pragma once

#include <algorithm>
#include <cstdarg>
#include <cstdio>

// What a benchmark prints, and returns: whether it is quick enough.

constexpr double Frame = 16; // ms

// The value below which that part of all lies.
template <class Values>
double quantile(Values values, double part)
{
    std::sort(values.begin(), values.end());
    return values[std::min(int(values.size()) - 1, int(part * double(values.size())))];
}

template <class Values>
double median(const Values &values)
{
    return quantile(values, 0.5);
}

[[gnu::format(printf, 2, 3)]] inline bool printResult(bool holds, const char *measured, ...)
{
    va_list values;
    va_start(values, measured);
    std::vprintf(measured, values);
    va_end(values);
    std::printf(": %s\n", holds ? "holds" : "FAILS");
    return holds;
}

inline bool atMost(const char *what, double ms, double most)
{
    return printResult(ms <= most, "%-36s %8.2f ms; at most %8.2f ms", what, ms, most);
}

// Of the same thing without this system, measured in the same run. Also holds on a slower computer.
inline bool compare(const char *what, double ms, double bare, double most = 1.3)
{
    return printResult(ms <= most * bare, "%s: %.2f ms; bare: %.2f ms; ratio %.2f; at most %.2f", what, ms,
        bare, ms / bare, most);
}
