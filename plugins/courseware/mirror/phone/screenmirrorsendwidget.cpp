#include "screenmirrorsendwidget.h"

#include "fittedpage.h"
#include "mirror/guides/appleguidepage.h"
#include "mirror/guides/castingnames.h"
#include "mirrorwidget.h"

#include <QCoreApplication>
#include <QDebug>
#include <QVBoxLayout>

namespace {

constexpr int RestartMs = 500; // a helper that fails at once isn't started without end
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

} // namespace

ScreenMirrorSendWidget::ScreenMirrorSendWidget(MirrorWidget *parent)
    : QWidget(parent)
    , m_mirrorWidget(parent)
    , m_player(this)
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(&m_player);
    m_player.setGuideWidget(new FittedPage(new AppleGuidePage(nullptr), &m_player));

    m_restart.setSingleShot(true);
    m_restart.setInterval(RestartMs);
    connect(&m_restart, &QTimer::timeout, this, &ScreenMirrorSendWidget::startServer);
    connect(&m_server, &QTcpServer::newConnection, this, &ScreenMirrorSendWidget::onNewConnection);
    connect(&m_server, &QTcpServer::acceptError, this, &ScreenMirrorSendWidget::onAcceptError);
    connect(&m_process, &QProcess::errorOccurred, this, &ScreenMirrorSendWidget::onProcessError);
    m_process.setWorkingDirectory(QCoreApplication::applicationDirPath());
    m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    if (!m_server.listen(QHostAddress::LocalHost))
        qWarning() << "ScreenMirrorSendWidget can't listen:" << m_server.errorString();
}

ScreenMirrorSendWidget::~ScreenMirrorSendWidget()
{
    dropClient();
    m_process.disconnect(this);
    m_process.close();
}

void ScreenMirrorSendWidget::startServer()
{
    if (!m_server.isListening())
        return;
    qInfo() << "listen port:" << m_server.serverPort();
    m_process.start(QCoreApplication::applicationDirPath() + QStringLiteral("/CastReceiverServer"),
        {QStringLiteral("-p"), QString::number(m_server.serverPort()), QStringLiteral("-f"),
            PicturesPerSecond, QStringLiteral("-n"), airPlayReceiverName()});
}

void ScreenMirrorSendWidget::onProcessError(QProcess::ProcessError error)
{
    if (error == QProcess::FailedToStart)
        qWarning() << "start mirror server failed:" << m_process.errorString();
}

// --- The helper's connection

void ScreenMirrorSendWidget::onNewConnection()
{
    while (QTcpSocket *socket = m_server.nextPendingConnection()) {
        if (m_client) { // the helper has one
            socket->abort();
            socket->deleteLater();
            continue;
        }
        m_client = socket;
        m_reader.reset();
        connect(socket, &QTcpSocket::readyRead, this, &ScreenMirrorSendWidget::onReadyRead);
        connect(socket, &QTcpSocket::disconnected, this, &ScreenMirrorSendWidget::onClientDisconnected);
        connect(socket, &QTcpSocket::errorOccurred, this, &ScreenMirrorSendWidget::onClientError);
    }
}

void ScreenMirrorSendWidget::onReadyRead()
{
    PhoneBlock block;
    PhoneBlockReader::Result result = PhoneBlockReader::Incomplete;
    while (m_client && (result = m_reader.read(*m_client, block)) == PhoneBlockReader::Read)
        handle(block);
    if (!m_newest.isNull())
        m_player.setImage(std::exchange(m_newest, QImage()));
    if (result == PhoneBlockReader::Broken) {
        qWarning() << "ScreenMirrorSendWidget: the helper makes no sense, it starts again";
        onClientDisconnected();
    }
}

void ScreenMirrorSendWidget::handle(const PhoneBlock &block)
{
    switch (block.type()) {
    case PhoneBlock::Picture:
        if (m_started && isVisible()) {
            const QImage picture = block.picture();
            if (!picture.isNull())
                m_newest = picture;
        }
        break;
    case PhoneBlock::Sound: {
        const PhoneBlock::Pcm sound = block.sound();
        if (sound.frames > 0)
            m_mirrorWidget->onAudioData(sound.data, sound.frames);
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

void ScreenMirrorSendWidget::setStarted(bool started)
{
    m_started = started;
    if (!started) {
        m_newest = QImage();
        m_player.setImage(QImage());
    }
    m_mirrorWidget->sendMirrorStatus(started);
}

void ScreenMirrorSendWidget::onClientDisconnected()
{
    qInfo() << "client disconnected";
    dropClient();
    setStarted(false);
    m_process.close();
    m_restart.start();
}

void ScreenMirrorSendWidget::dropClient()
{
    if (!m_client)
        return;
    m_client->disconnect(this);
    m_client->abort();
    m_client->deleteLater();
    m_client = nullptr;
}

void ScreenMirrorSendWidget::onClientError(QAbstractSocket::SocketError socketError)
{
    if (m_client)
        qInfo() << "client error:" << textOf(socketError, m_client->errorString());
}

void ScreenMirrorSendWidget::onAcceptError(QAbstractSocket::SocketError socketError)
{
    qInfo() << "accept error:" << textOf(socketError, m_server.errorString());
}
