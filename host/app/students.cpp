/*
 * Starts this same program again for each student and keeps the process ids by student number. A
 * number is taken while its process runs or while the class shows that student online, so a
 * student whom another run started isn't doubled. Nothing here ends the processes unless end() is
 * called.
 */
#include "students.h"

#include <LinkEngine/model.h>
#include <shell/options.h>

#include <QCoreApplication>
#include <QDebug>
#include <QFile>

#include <csignal>
#include <vector>

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

Students::Students(Arguments arguments)
    : m_arguments(std::move(arguments))
{ }

void Students::startFirst(int count)
{
    for (int number = 1; number <= count; ++number) {
        if (!isThere(number))
            start(number);
    }
}

void Students::startOne()
{
    int number = 1;
    while (isThere(number))
        ++number;
    start(number);
}

void Students::end()
{
    // All are told before the first is waited for, so that they close at the same time.
    for (const auto &[number, process] : m_processes)
        kill(process, SIGTERM);
    for (const auto &[number, process] : m_processes)
        waitpid(process, nullptr, 0);
    m_processes.clear();
}

bool Students::isThere(int number)
{
    const auto started = m_processes.find(number);
    // 0 means that it still runs. Otherwise it has ended, and this call has also collected it, or
    // it can't be waited for; either way the number is given up.
    if (started != m_processes.end() && waitpid(started->second, nullptr, WNOHANG) != 0)
        m_processes.erase(started);
    const QPointer<Model> model = Model::getInstance();
    return m_processes.count(number) > 0 || (model && model->isOnline(Options::userId(number)));
}

void Students::start(int number)
{
    std::vector<QByteArray> texts{QFile::encodeName(QCoreApplication::applicationFilePath())};
    for (const QString &argument : m_arguments(number))
        texts.push_back(argument.toLocal8Bit());
    // These pointers lead into the texts, which must not change or grow until the process is
    // started.
    std::vector<char *> arguments;
    for (QByteArray &text : texts)
        arguments.push_back(text.data());
    arguments.push_back(nullptr);

    pid_t process = 0;
    if (posix_spawn(&process, arguments.front(), nullptr, nullptr, arguments.data(), environ) == 0)
        m_processes[number] = process;
    else
        qWarning() << "The program of student" << number << "doesn't start";
}
