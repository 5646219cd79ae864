#pragma once

#include <atomic>

// A function of a library that is loaded with its first call. The libraries for films and pictures bring two
// hundred others along: each program would take a quarter of a second longer to start, also where nobody
// looks at any.
template <typename Function>
class LateFunction;

// Ends the program when there is no such function.
void *loadFunction(const char *library, const char *name);

template <typename Result, typename... Arguments>
class LateFunction<Result(Arguments...)> final
{
public:
    constexpr LateFunction(const char *library, const char *name)
        : m_library(library)
        , m_name(name)
    { }

    Result operator()(Arguments... arguments) const
    {
        auto *function = m_function.load(std::memory_order_relaxed);
        if (!function) {
            function = reinterpret_cast<Result (*)(Arguments...)>(loadFunction(m_library, m_name));
            m_function.store(function, std::memory_order_relaxed);
        }
        return function(arguments...);
    }

private:
    const char *const m_library;
    const char *const m_name;
    mutable std::atomic<Result (*)(Arguments...)> m_function{nullptr};
};
