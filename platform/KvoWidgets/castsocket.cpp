#include "castsocket.h"

#include <QDataStream>
#include <QHostAddress>
#include <QTcpSocket>
#include <QtEndian>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

namespace {

constexpr int SilenceSeconds = 5; // before the other end is asked whether it is there
constexpr int HeadSize = 5; // kind, and the size of the data

} // namespace

CastSocket::CastSocket(QTcpSocket *socket, QObject *parent)
    : QObject(parent)
    , m_socket(socket)
{
    m_socket->setParent(this);
    m_socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
    connect(m_socket, &QTcpSocket::readyRead, this, &CastSocket::read);
    connect(m_socket, &QTcpSocket::disconnected, this, &CastSocket::closed);
}

void CastSocket::noticeLoss()
{
    const int descriptor = int(m_socket->socketDescriptor());
    const auto set = [descriptor](int level, int option, int value) {
        setsockopt(descriptor, level, option, &value, sizeof value);
    };
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
    set(IPPROTO_TCP, TCP_KEEPIDLE, SilenceSeconds);
    set(IPPROTO_TCP, TCP_KEEPINTVL, SilenceSeconds);
    set(IPPROTO_TCP, TCP_USER_TIMEOUT, 3 * SilenceSeconds * 1000); // also for what nobody acknowledges
}

QString CastSocket::peer() const
{
    return m_socket->peerAddress().toString();
}

void CastSocket::send(Kind kind, const QByteArray &data)
{
    char head[HeadSize] = {char(kind)};
    qToBigEndian(quint32(data.size()), head + 1);
    m_socket->write(head, HeadSize);
    m_socket->write(data);
}

void CastSocket::close()
{
    m_socket->disconnectFromHost();
}

void CastSocket::read()
{
    char head[HeadSize];
    while (
        m_socket->state() == QAbstractSocket::ConnectedState && m_socket->peek(head, HeadSize) == HeadSize) {
        const auto size = qFromBigEndian<quint32>(head + 1);
        if (uchar(head[0]) >= KindCount || size > m_largestBlock) {
            m_socket->abort();
            return;
        }
        if (m_socket->bytesAvailable() < HeadSize + qint64(size))
            return;
        m_socket->skip(HeadSize);
        emit received(Kind(head[0]), m_socket->read(size));
    }
}

QByteArray CastGreeting::toBytes() const
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << code << name << type;
    return bytes;
}

bool CastGreeting::fromBytes(const QByteArray &bytes, CastGreeting &greeting)
{
    QDataStream stream(bytes);
    stream >> greeting.code >> greeting.name >> greeting.type;
    return stream.status() == QDataStream::Ok;
}
