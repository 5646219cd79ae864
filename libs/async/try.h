#pragma once

#include <exception>
#include <stdexcept>
#include <utility>
#include <variant>

namespace kvo_async {

// The outcome of some work: a value or an error, or nothing as long as there is none.
template <typename T>
class Try final
{
public:
    struct UninitializedTry
    { };

    Try() = default;
    explicit Try(T value)
        : m_outcome(std::in_place_index<Value>, std::move(value))
    { }
    explicit Try(std::exception_ptr error)
        : m_outcome(std::in_place_index<Error>, std::move(error))
    { }

    // Rethrows a stored error; throws UninitializedTry when there is no outcome yet.
    T &value()
    {
        if (hasException())
            std::rethrow_exception(exception());
        if (m_outcome.index() != Value)
            throw UninitializedTry();
        return std::get<Value>(m_outcome);
    }

    bool hasException() const { return m_outcome.index() == Error; }

    std::exception_ptr exception() const
    {
        if (!hasException())
            throw std::runtime_error("Not exception state");
        return std::get<Error>(m_outcome);
    }

private:
    enum { Empty, Error, Value };
    std::variant<std::monostate, std::exception_ptr, T> m_outcome;
};

// Work without a result: it has succeeded unless it holds an error.
template <>
class Try<void> final
{
public:
    Try() = default;
    explicit Try(std::exception_ptr error)
        : m_error(std::move(error))
    { }

    void value() const
    {
        if (hasException())
            std::rethrow_exception(m_error);
    }

    bool hasException() const { return m_error != nullptr; }

    std::exception_ptr exception() const
    {
        if (!hasException())
            throw std::runtime_error("Not exception state");
        return m_error;
    }

private:
    std::exception_ptr m_error;
};

} // namespace kvo_async
