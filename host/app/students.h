#pragma once

#include <QStringList>

#include <functional>
#include <map>

#include <sys/types.h>

// The students' programs that a teacher starts. They go on without him, and who is still there is not started
// again.
class Students final
{
public:
    using Arguments = std::function<QStringList(int number)>;

    explicit Students(Arguments arguments);

    void startFirst(int count); // those with the numbers up to that one
    void startOne(); // with the first free number
    void end(); // all that this program has started

private:
    bool isThere(int number);
    void start(int number);

    const Arguments m_arguments;
    std::map<int, pid_t> m_processes; // by number
};
