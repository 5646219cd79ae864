/*
 * Turns lines of input into commands and their results into lines of output. Data goes from the
 * notifier to readInput(), which cuts it into lines, then to take() and, through the event queue,
 * to run(). All of this needs a running event loop.
 */
#include "commandline.h"

#include "membercommand.h"

#include <QCoreApplication>
#include <QJsonDocument>

#include <cerrno>
#include <cstdio>

#include <fcntl.h>
#include <unistd.h>

namespace {

void say(const QJsonObject &line)
{
    const QByteArray text = QJsonDocument(line).toJson(QJsonDocument::Compact) + '\n';
    fwrite(text.constData(), 1, size_t(text.size()), stdout);
    // Into a pipe, stdout is buffered in blocks: unflushed, a reply could stay here while the
    // other side waits for it.
    fflush(stdout);
}

} // namespace

CommandLine::CommandLine()
    : m_notifier(STDIN_FILENO, QSocketNotifier::Read)
{
    fcntl(STDIN_FILENO, F_SETFL, O_NONBLOCK); // a modal box may hear once more of what has been read
    connect(&m_notifier, &QSocketNotifier::activated, this, &CommandLine::readInput);
}

void CommandLine::readInput()
{
    char buffer[4096];
    const ssize_t length = read(STDIN_FILENO, buffer, sizeof buffer);
    if (length < 0 && errno == EAGAIN)
        return;
    if (length <= 0) {
        m_notifier.setEnabled(false);
        QCoreApplication::quit();
        return;
    }
    m_input.append(buffer, int(length));
    // A read may end within a line: what follows the last line break stays in m_input until the
    // next read completes it.
    for (int end = m_input.indexOf('\n'); end >= 0; end = m_input.indexOf('\n')) {
        const QByteArray line = m_input.left(end);
        m_input.remove(0, end + 1);
        take(QJsonDocument::fromJson(line).object());
    }
}

void CommandLine::take(const QJsonObject &command)
{
    say({{QStringLiteral("id"), command.value(QStringLiteral("id"))}, {QStringLiteral("taken"), true}});
    // Queued, so that readInput() has returned before a command can open an event loop of its own.
    QMetaObject::invokeMethod(
        this, [this, command] { run(command); }, Qt::QueuedConnection);
}

void CommandLine::run(const QJsonObject &command)
{
    QJsonObject reply{{QStringLiteral("id"), command.value(QStringLiteral("id"))}};
    try {
        reply.insert(QStringLiteral("answer"),
            MemberCommand::run(command.value(QStringLiteral("do")).toString(), command));
    } catch (const MemberError &error) {
        reply.insert(QStringLiteral("error"), QString::fromUtf8(error.what()));
    }
    say(reply);
}
