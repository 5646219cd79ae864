#pragma once

#include <QtGlobal>

#include <utility>

// A value that holds while such an object lives; then the one before holds again. Kind is the class that
// gives it its meaning. For the GUI thread.
template <class Kind, class Value>
class CurrentValue
{
public:
    explicit CurrentValue(Value value)
        : m_before(std::exchange(s_current, value))
    { }
    ~CurrentValue() { s_current = m_before; }

    static Value current() { return s_current; }

private:
    Q_DISABLE_COPY(CurrentValue)

    static inline Value s_current{};
    const Value m_before;
};
