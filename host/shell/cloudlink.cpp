/*
 * Keeps a read-only local socket open to the helper program quarnel-cloud and turns each line of
 * JSON from it into a signal. Finding, starting and awaiting that program is one loop:
 * connectToCloud tries the socket, starts a program if that fails and the pause allows it, and
 * calls itself again until the socket takes. A lost connection enters the same loop.
 */
#include "cloudlink.h"

#include <KvoBase/helperprogram.h>

#include <QCryptographicHash>
#include <QEventLoop>
#include <QJsonDocument>
#include <QStandardPaths>
#include <QTimer>

namespace {

constexpr int RetryMs = 10;
constexpr int ShortestPauseMs = 1000; // it needs a moment to start
constexpr int LongestPauseMs = 30000;
constexpr int LongestStartMs = 20000;

// 32 hex digits, the first 16 bytes of the hash: short and of fixed length, with nothing in it
// that a path would treat specially, whatever the text contains.
QString hashOf(const QString &text)
{
    const QByteArray hash = QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha256);
    return QString::fromLatin1(hash.toHex().left(32));
}

} // namespace

// What one class saves lies nowhere near another one's: none reads or replaces it.
CloudLink::CloudLink(const QString &room, const QString &classFolder)
    : m_data(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + QStringLiteral("/classes/")
        + hashOf(room))
    , m_classFolder(classFolder)
{
    connect(&m_socket, &QLocalSocket::readyRead, this, [this] {
        while (m_socket.canReadLine())
            emit connected(QJsonDocument::fromJson(m_socket.readLine()).object());
    });
    // Queued, so that the socket has finished its own disconnecting before it is told to connect
    // again.
    connect(&m_socket, &QLocalSocket::disconnected, this, &CloudLink::connectToCloud, Qt::QueuedConnection);
    connectToCloud();
}

bool CloudLink::wait()
{
    QEventLoop loop;
    connect(this, &CloudLink::connected, &loop, [&loop] { loop.exit(1); });
    QTimer::singleShot(LongestStartMs, &loop, [&loop] { loop.exit(0); });
    return loop.exec(QEventLoop::ExcludeUserInputEvents) == 1;
}

void CloudLink::connectToCloud()
{
    const QString socket = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation)
        + QStringLiteral("/quarnel-cloud-") + hashOf(m_data);
    m_socket.connectToServer(socket, QIODevice::ReadOnly);
    if (m_socket.state() != QLocalSocket::UnconnectedState)
        return;
    if (!m_sinceStart.isValid() || m_sinceStart.hasExpired(m_pauseMs)) {
        const bool diesAgain = m_sinceStart.isValid() && !m_sinceStart.hasExpired(2 * LongestPauseMs);
        // Programs that die at once are started after pauses of 1000, 2000, 4000, 8000, 16000 and
        // then 30000 ms. A start more than 60 s after the last one begins at 1000 again.
        m_pauseMs = diesAgain ? qMin(2 * m_pauseMs, LongestPauseMs) : ShortestPauseMs;
        m_sinceStart.start();
        QStringList arguments{socket, m_data};
        if (!m_classFolder.isEmpty())
            arguments += m_classFolder;
        HelperProgram::start(HelperProgram::find(QStringLiteral("quarnel-cloud")), arguments);
    }
    QTimer::singleShot(RetryMs, this, &CloudLink::connectToCloud);
}
