/*
 * Runs a private sound server whose only output is a null sink, and records what is played there,
 * so that loudness can be measured without a sound card. The recorder needs the server's socket,
 * hence the wait between the two starts.
 */
#include "soundroom.h"

#include <QFile>
#include <QTest>

#include <csignal>

namespace {

constexpr int Rate = 8000;
constexpr int Window = Rate / 20; // samples

} // namespace

SoundRoom::SoundRoom()
{
    const QString socket = qEnvironmentVariable("PULSE_SERVER").mid(int(strlen("unix:")));
    m_server.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_server.start(QStringLiteral("pulseaudio"),
        {"-n", "--daemonize=no", "--exit-idle-time=-1", "--use-pid-file=no", "--log-level=error",
            "--load=module-null-sink sink_name=room",
            "--load=module-native-protocol-unix auth-anonymous=1 socket=" + socket});
    if (!waitUntil([&] { return QFile::exists(socket); }, 10000))
        qFatal("The sound server doesn't start");
    m_ear.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_ear.start(QStringLiteral("parec"),
        {"--device=room.monitor", "--format=s16ne", "--channels=1", "--latency-msec=20",
            "--rate=" + QString::number(Rate)});
}

SoundRoom::~SoundRoom()
{
    // A stopped process doesn't act on SIGTERM before it continues.
    hang(false);
    for (QProcess *process : {&m_ear, &m_server}) {
        process->terminate();
        process->waitForFinished();
    }
}

void SoundRoom::hang(bool hangs)
{
    ::kill(pid_t(m_server.processId()), hangs ? SIGSTOP : SIGCONT);
}

int SoundRoom::loudness()
{
    m_heard += m_ear.readAllStandardOutput();
    // Two bytes a sample: the last 800 bytes are 400 samples, or 50 ms. Older sound doesn't count.
    m_heard = m_heard.right(2 * Window);
    int highest = 0;
    const auto *samples = reinterpret_cast<const qint16 *>(m_heard.constData());
    // Widened to int first, as -32768 has no positive counterpart in 16 bits.
    for (int i = 0; i < m_heard.size() / 2; ++i)
        highest = qMax(highest, qAbs(int(samples[i])));
    return highest;
}
