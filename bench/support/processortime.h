#pragma once

#include <ctime>

// Processor time, in ms: others may use this computer at the same time. One thread works at a time here, so
// it is also what the user waits on a quiet one.
class Stopwatch
{
public:
    explicit Stopwatch(clockid_t clock)
        : m_clock(clock)
        , m_start(now())
    { }

    double elapsed() const { return now() - m_start; }

private:
    double now() const
    {
        timespec time{};
        clock_gettime(m_clock, &time);
        return time.tv_sec * 1e3 + time.tv_nsec / 1e6;
    }

    const clockid_t m_clock;
    const double m_start;
};
inline constexpr clockid_t Program = CLOCK_PROCESS_CPUTIME_ID;
inline constexpr clockid_t GuiThread = CLOCK_THREAD_CPUTIME_ID;
