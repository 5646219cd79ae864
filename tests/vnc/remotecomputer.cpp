/*
 * Keeps three child processes: Xvfb as the display, a program that draws on it and reports input,
 * and x11vnc that serves it. The first two live as long as the object, while each share kills the
 * server and starts it anew. Every start waits for a line of output that tells the child is ready;
 * the lines of Xvfb and x11vnc also carry the display number and the port that later steps need.
 */
#include "remotecomputer.h"

#include <QTest>

#include <csignal>

namespace {

// The rest of the line that begins so.
QString waitForLine(QProcess &process, const QByteArray &start)
{
    while (process.canReadLine() || process.waitForReadyRead(Patience)) {
        while (process.canReadLine()) {
            const QByteArray line = process.readLine().trimmed();
            if (line.startsWith(start))
                return QString::fromUtf8(line.mid(start.size()));
        }
    }
    // This only records the failure. The constructor or share that called goes on with an empty
    // string.
    QTest::qFail(qPrintable(process.program() + " did not start"), __FILE__, __LINE__);
    return QString();
}

void end(QProcess &process)
{
    process.terminate();
    if (process.state() != QProcess::NotRunning && !process.waitForFinished(Patience))
        process.kill();
}

} // namespace

RemoteComputer::RemoteComputer()
{
    m_display.start("setpriv",
        {"--pdeathsig", "TERM", "Xvfb", "-displayfd", "1", "-nolisten", "tcp", "-screen", "0",
            QStringLiteral("%1x%2x24").arg(Width).arg(Height)});
    // An empty start matches the first line whole: 99 becomes the name :99.
    m_name = ":" + waitForLine(m_display, "");

    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("DISPLAY", m_name);
    m_screen.setProcessEnvironment(environment);
    m_screen.start("setpriv", {"--pdeathsig", "TERM", REMOTE_SCREEN});
    waitForLine(m_screen, "up");
}

RemoteComputer::~RemoteComputer()
{
    stopSharing();
    end(m_screen);
    end(m_display);
}

void RemoteComputer::share(const QString &password)
{
    stopSharing();
    // It comes back at the same port, which other tests must not have taken meanwhile: each looks elsewhere.
    const QString first = QString::number(10000 + QCoreApplication::applicationPid() % 20000);
    // While the port is 0, as before the first share, a free one is searched: process 34567 begins
    // at 24567.
    const QStringList port
        = m_port ? QStringList{"-rfbport", QString::number(m_port)} : QStringList{"-autoport", first};
    m_server.start("setpriv",
        QStringList{"--pdeathsig", "TERM", "x11vnc", "-display", m_name, "-norc", "-localhost", "-noipv6",
            "-forever", "-shared", "-quiet", "-nolookup", "-wait", "5", "-defer", "5", "-nowait_bog",
            "-noshm", "-passwd", password}
            + port);
    m_port = quint16(waitForLine(m_server, "PORT=").toUInt());
}

void RemoteComputer::stopSharing()
{
    m_server.kill(); // asked politely, x11vnc hangs at times
    m_server.waitForFinished(Patience);
}

void RemoteComputer::suspend(bool suspended)
{
    ::kill(pid_t(m_server.processId()), suspended ? SIGSTOP : SIGCONT);
}

void RemoteComputer::scale(const char *factor)
{
    QProcess::execute(
        "x11vnc", {"-display", m_name, "-norc", "-sync", "-R", QStringLiteral("scale:") + factor});
}

QString RemoteComputer::events()
{
    // Takes in what has arrived without waiting for more. Half a line stays for the next call.
    m_screen.waitForReadyRead(0);
    while (m_screen.canReadLine()) {
        const QString line = QString::fromUtf8(m_screen.readLine()).trimmed();
        m_events += (m_events.isEmpty() ? QString() : QStringLiteral("; ")) + line;
    }
    return m_events;
}

void RemoteComputer::forgetEvents()
{
    // Reads first, or lines that have already arrived would turn up after the clearing.
    events();
    m_events.clear();
}
