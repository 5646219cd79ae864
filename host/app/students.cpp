#include "students.h"

#include <QCoreApplication>
#include <QProcess>

#include <csignal>
#include <sys/prctl.h>

namespace {

class StudentProcess final : public QProcess
{
protected:
    void setupChildProcess() override
    {
        prctl(PR_SET_PDEATHSIG, SIGTERM); // also when this program is killed
    }
};

} // namespace

Students::Students(Arguments arguments)
    : m_arguments(std::move(arguments))
{ }

Students::~Students()
{
    for (const auto &process : m_processes)
        process->terminate();
    for (const auto &process : m_processes) {
        if (!process->waitForFinished(3000))
            process->kill();
    }
}

void Students::startOne()
{
    auto process = std::make_unique<StudentProcess>();
    process->setProcessChannelMode(QProcess::ForwardedChannels);
    process->start(QCoreApplication::applicationFilePath(), m_arguments(int(m_processes.size()) + 1));
    m_processes.push_back(std::move(process));
}
