#pragma once

#include <QString>

#include <functional>
#include <memory>
#include <vector>

class QProcess;

// The students that this teacher started. They go with him.
class Students final
{
public:
    using Arguments = std::function<QStringList(int number)>;

    explicit Students(Arguments arguments);
    ~Students();

    void startOne();

private:
    const Arguments m_arguments;
    std::vector<std::unique_ptr<QProcess>> m_processes;
};
