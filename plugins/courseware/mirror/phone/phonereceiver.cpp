/*
 * Listens on a local port, starts CastReceiverServer with that port as an argument, and waits for
 * the program to connect back. What it sends goes from onReadyRead through the block reader to
 * handle, which turns it into the started state, sound signals and the newest picture. When the
 * connection ends or a block is broken, onClientDisconnected clears everything, and a timer calls
 * start again. The constructor only listens, so the first start is up to the owner. take and leave
 * hand a receiver with a running phone from one window to the next, and at most one is parked
 * between them.
 */
#include "phonereceiver.h"

#include "mirror/guides/castingnames.h"

#include <QCoreApplication>
#include <QDebug>
#include <QPointer>
#include <QTcpSocket>

namespace {

constexpr int PatienceMs = 30000; // without a window
constexpr int RestartMs = 500;
constexpr int RetryMs = 3000; // of a program that ended before it connected: it may do so each time
const QString PicturesPerSecond = QStringLiteral("15");

QString textOf(QAbstractSocket::SocketError error, const QString &otherwise)
{
    switch (error) {
    case QAbstractSocket::ConnectionRefusedError:
        return QStringLiteral("The connection was refused by the peer. ");
    case QAbstractSocket::RemoteHostClosedError:
        return QStringLiteral("remote host closed");
    case QAbstractSocket::HostNotFoundError:
        return QStringLiteral("The host was not found");
    default:
        return QStringLiteral("The following error occurred: %1.").arg(otherwise);
    }
}

// Becomes null by itself when the patience runs out and the receiver is deleted; take then makes a
// new one.
QPointer<PhoneReceiver> parked;

} // namespace

std::unique_ptr<PhoneReceiver> PhoneReceiver::take()
{
    if (!parked)
        return std::unique_ptr<PhoneReceiver>(new PhoneReceiver);
    // The unique_ptr must be the only owner, and a timer still running would delete the receiver
    // under its new window.
    parked->setParent(nullptr);
    parked->m_patience.stop();
    return std::unique_ptr<PhoneReceiver>(std::exchange(parked, nullptr).data());
}

void PhoneReceiver::leave(std::unique_ptr<PhoneReceiver> receiver)
{
    // Makes room, since only one can be parked. A receiver without a phone isn't worth keeping: it
    // is destroyed on return, and its program with it. The argument must not be null.
    delete parked;
    if (!receiver->isStarted())
        return;
    parked = receiver.release();
    // The application as parent deletes it at the latest when it ends itself.
    parked->setParent(QCoreApplication::instance());
    parked->m_patience.start();
}

PhoneReceiver::PhoneReceiver()
{
    m_patience.setSingleShot(true);
    m_patience.setInterval(PatienceMs);
    connect(&m_patience, &QTimer::timeout, this, &QObject::deleteLater);
    m_restart.setSingleShot(true);
    connect(&m_restart, &QTimer::timeout, this, &PhoneReceiver::start);
    connect(&m_server, &QTcpServer::newConnection, this, &PhoneReceiver::onNewConnection);
    connect(&m_server, &QTcpServer::acceptError, this, &PhoneReceiver::onAcceptError);
    connect(&m_process, &QProcess::errorOccurred, this, &PhoneReceiver::onProcessError);
    connect(&m_process, qOverload<int, QProcess::ExitStatus>(&QProcess::finished), this, [this] {
        // While there is a connection, its end brings the restart. A restart already planned keeps
        // its time.
        if (!m_client && !m_restart.isActive())
            m_restart.start(RetryMs);
    });
    m_process.setWorkingDirectory(QCoreApplication::applicationDirPath());
    m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    // No port is given, so the system picks a free one; start passes it on.
    if (!m_server.listen(QHostAddress::LocalHost))
        qWarning() << "PhoneReceiver can't listen:" << m_server.errorString();
}

PhoneReceiver::~PhoneReceiver()
{
    dropClient();
    // Closing the process can emit finished, which would start a timer of an object that is being
    // destroyed.
    m_process.disconnect(this);
    m_process.close();
}

void PhoneReceiver::start()
{
    // A second call while the program runs does nothing. Without a port to connect to, starting it
    // would be useless.
    if (!m_server.isListening() || m_process.state() != QProcess::NotRunning)
        return;
    qInfo() << "listen port:" << m_server.serverPort();
    m_process.start(QCoreApplication::applicationDirPath() + QStringLiteral("/CastReceiverServer"),
        {QStringLiteral("-p"), QString::number(m_server.serverPort()), QStringLiteral("-f"),
            PicturesPerSecond, QStringLiteral("-n"), airPlayReceiverName()});
}

void PhoneReceiver::onProcessError(QProcess::ProcessError error)
{
    if (error == QProcess::FailedToStart)
        qWarning() << "start mirror server failed:" << m_process.errorString();
}

// --- The program's connection

void PhoneReceiver::onNewConnection()
{
    while (QTcpSocket *socket = m_server.nextPendingConnection()) {
        if (m_client) { // the program has one
            socket->abort();
            socket->deleteLater();
            continue;
        }
        m_client = socket;
        // Half a block of the connection before would shift the whole new stream.
        m_reader.reset();
        connect(socket, &QTcpSocket::readyRead, this, &PhoneReceiver::onReadyRead);
        connect(socket, &QTcpSocket::disconnected, this, &PhoneReceiver::onClientDisconnected);
        connect(socket, &QTcpSocket::errorOccurred, this, &PhoneReceiver::onClientError);
    }
}

void PhoneReceiver::onReadyRead()
{
    PhoneBlock block;
    PhoneBlockReader::Result result = PhoneBlockReader::Incomplete;
    while (m_client && (result = m_reader.read(*m_client, block)) == PhoneBlockReader::Read)
        handle(block);
    // Of several pictures read in one go, only the last is announced: three waiting blocks give
    // one pictureCame. If Stopped comes after them, setStarted has cleared m_newest and none is.
    if (!m_newest.isNull()) {
        m_picture = std::exchange(m_newest, QImage());
        emit pictureCame();
    }
    if (result == PhoneBlockReader::Broken) {
        qWarning() << "PhoneReceiver: the program makes no sense, it starts again";
        // After a wrong size the start of the next block can't be found, so this is treated like a
        // lost connection.
        onClientDisconnected();
    }
}

void PhoneReceiver::handle(const PhoneBlock &block)
{
    switch (block.type()) {
    case PhoneBlock::Picture:
        // Pictures outside Started and Stopped are dropped before they are decoded.
        if (m_started) {
            const QImage picture = block.picture();
            if (!picture.isNull())
                m_newest = picture;
        }
        break;
    case PhoneBlock::Sound: {
        const PhoneBlock::Pcm sound = block.sound();
        if (sound.frames > 0)
            emit soundCame(sound.data, sound.frames);
        break;
    }
    case PhoneBlock::Started:
        setStarted(true);
        break;
    case PhoneBlock::Stopped:
        setStarted(false);
        break;
    default:
        break;
    }
}

void PhoneReceiver::setStarted(bool started)
{
    m_started = started;
    // Cleared before the signal, so that a slot asking for picture() gets none.
    if (!started)
        m_picture = m_newest = QImage();
    emit startedChanged(started);
}

void PhoneReceiver::onClientDisconnected()
{
    qInfo() << "client disconnected";
    dropClient();
    setStarted(false);
    // Waits until the program has ended, else start would find it running and return. Its finished
    // signal may set the timer to RetryMs meanwhile; the next line sets it to the shorter
    // RestartMs.
    m_process.close();
    m_restart.start(RestartMs);
}

void PhoneReceiver::dropClient()
{
    if (!m_client)
        return;
    // abort emits disconnected, which would lead back into onClientDisconnected. The socket is
    // deleted later because this may run inside one of its own signals.
    m_client->disconnect(this);
    m_client->abort();
    m_client->deleteLater();
    m_client = nullptr;
}

void PhoneReceiver::onClientError(QAbstractSocket::SocketError socketError)
{
    // Only logged; the clearing up is left to the disconnected signal.
    if (m_client)
        qInfo() << "client error:" << textOf(socketError, m_client->errorString());
}

void PhoneReceiver::onAcceptError(QAbstractSocket::SocketError socketError)
{
    qInfo() << "accept error:" << textOf(socketError, m_server.errorString());
}
