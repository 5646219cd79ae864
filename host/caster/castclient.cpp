/*
 * Finds a receiver on a computer, greets it, and sends it pictures and sound while it shows them.
 * cast() fills a list of ports, tryNext() takes them one by one, and onClosed() goes on to the
 * next until one accepts, one refuses or none is left. A picture waits in m_picture until
 * sendNext() may encode it on another thread; onEncoded() sends the result, and PictureSeen from
 * the receiver makes room for more.
 */
#include "castclient.h"

#include <KvoWidgets/castaddress.h>

#include <QtConcurrent>
#include <QTcpSocket>
#include <QtEndian>

namespace {

constexpr int MostUnseen = 2; // one on its way while the other is decoded

} // namespace

CastClient::CastClient(QObject *parent)
    : QObject(parent)
    , m_encoder(std::make_shared<PictureCodec::Encoder>())
{
    connect(&m_work, &QFutureWatcherBase::finished, this, &CastClient::onEncoded);
}

// --- Connection

void CastClient::cast(const QString &address, const CastGreeting &greeting)
{
    stop();
    m_greeting = greeting;
    m_reason = CastSocket::KindCount;
    quint16 port = 0;
    if (!CastAddress::parse(address, m_host, port)) {
        // What parse() doesn't take is split at the first colon: "host:5000" gives port 5000. A
        // port that is left out or is no number becomes 0, and then the usual ports are tried in
        // order.
        m_host = address.section(QLatin1Char(':'), 0, 0);
        port = address.section(QLatin1Char(':'), 1).toUShort();
    }
    if (m_host.isEmpty())
        m_host = QStringLiteral("127.0.0.1");
    if (port != 0)
        m_ports = {port};
    for (quint16 usual = CastSocket::FirstPort; port == 0 && usual <= CastSocket::LastPort; ++usual)
        m_ports.append(usual);
    tryNext();
}

void CastClient::tryNext()
{
    if (m_ports.isEmpty()) {
        emit refused(m_reason);
        return;
    }
    auto *socket = new QTcpSocket;
    m_socket = new CastSocket(socket, this);
    connect(socket, &QTcpSocket::connected, m_socket,
        [this] { m_socket->send(CastSocket::Hello, m_greeting.toBytes()); });
    connect(socket, &QTcpSocket::errorOccurred, this, [this, socket] {
        if (socket->state() != QAbstractSocket::ConnectedState)
            onClosed();
    });
    connect(m_socket, &CastSocket::received, this, &CastClient::receive);
    connect(m_socket, &CastSocket::closed, this, &CastClient::onClosed);
    socket->connectToHost(m_host, m_ports.takeFirst());
}

void CastClient::stop()
{
    m_ports.clear();
    if (m_socket) {
        m_socket->disconnect(this);
        m_socket->close();
        m_socket->deleteLater();
        m_socket.clear();
    }
    m_unseen = 0;
    m_isAccepted = false;
    // The flag is false before the signal goes out, so slots see the new state; without a shown
    // picture there is no signal.
    if (std::exchange(m_isShown, false))
        emit shownChanged(false);
}

void CastClient::onClosed()
{
    if (!m_socket)
        return;
    const bool wasAccepted = m_isAccepted;
    // stop() empties m_ports, so the rest is put aside first. After WrongCode the next port is
    // tried, as another receiver may know the code; Refused ends the search.
    const QList<quint16> ports = m_ports;
    stop();
    if (wasAccepted) {
        emit ended();
        return;
    }
    m_ports = m_reason == CastSocket::Refused ? QList<quint16>() : ports;
    tryNext();
}

void CastClient::receive(CastSocket::Kind kind, const QByteArray &data)
{
    CastInput remote;
    switch (kind) {
    case CastSocket::Accepted:
        m_isAccepted = true;
        emit accepted();
        break;
    case CastSocket::WrongCode:
    case CastSocket::Refused:
        m_reason = kind;
        break;
    case CastSocket::Show:
    case CastSocket::Hide:
        m_isShown = kind == CastSocket::Show;
        // The last picture is due again, and complete, even if it was sent before. On Hide
        // sendNext() returns at once, and the flags wait for the next Show.
        m_needsComplete = true;
        m_isNew = true;
        emit shownChanged(m_isShown);
        sendNext();
        break;
    case CastSocket::PictureSeen:
        --m_unseen;
        sendNext();
        break;
    case CastSocket::Input:
        if (CastInput::fromBytes(data, remote))
            emit input(remote);
        break;
    default:
        break;
    }
}

// --- Pictures and sound

void CastClient::setScreenSize(const QSize &size)
{
    // Width, then height, as big-endian numbers: 414 x 736 becomes 01 9E 02 E0. Before the
    // acceptance the size is dropped, not kept for later.
    QByteArray bytes(4, '\0');
    qToBigEndian(quint16(size.width()), bytes.data());
    qToBigEndian(quint16(size.height()), bytes.data() + 2);
    if (m_isAccepted)
        m_socket->send(CastSocket::ScreenSize, bytes);
}

void CastClient::show(const QImage &picture)
{
    m_picture = picture;
    m_isNew = true;
    sendNext();
}

void CastClient::sendNext()
{
    // One picture is encoded at a time. With m_unseen at 1 another may be encoded and sent; at 2
    // nothing starts until PictureSeen lowers it. Meanwhile show() replaces m_picture, so that
    // pictures in between are skipped.
    if (!m_isShown || !m_isNew || m_picture.isNull() || m_unseen >= MostUnseen || m_isEncoding)
        return;
    m_isNew = false;
    m_isEncoding = true;
    m_work.setFuture(QtConcurrent::run(
        [encoder = m_encoder, picture = m_picture, isComplete = std::exchange(m_needsComplete, false)] {
            return encoder->encode(picture, isComplete);
        }));
}

void CastClient::onEncoded()
{
    m_isEncoding = false;
    const PictureCodec::Encoder::Picture picture = m_work.result();
    // The receiver may have hidden the pictures during the encoding. While m_isShown is true there
    // is a socket, since stop() clears both.
    if (m_isShown && !picture.data.isEmpty()) {
        ++m_unseen;
        m_socket->send(picture.isComplete ? CastSocket::CompletePicture : CastSocket::Picture, picture.data);
    }
    sendNext();
}

void CastClient::play(const QByteArray &pcm)
{
    if (m_isShown)
        m_socket->send(CastSocket::Sound, pcm);
}
