/*
 * Cuts the byte stream of a TCP connection into blocks and back: one byte for the kind, four for
 * the size, big-endian, then the data. Data of 300 bytes thus has the size bytes 00 00 01 2C.
 * Questions whether the other end is alive are answered here and never reach received().
 */
#include "castsocket.h"

#include <QDataStream>
#include <QHostAddress>
#include <QTcpSocket>
#include <QtEndian>

namespace {

constexpr int AskingMs = 3000;
constexpr int MostUnanswered = 4;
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
    // Four questions may stay unanswered; the fifth timeout aborts. That is 12 to 15 seconds after
    // the last bytes came, since read() resets the count.
    m_asking.callOnTimeout(this, [this] {
        if (++m_unanswered > MostUnanswered)
            m_socket->abort();
        else
            send(AreYouThere);
    });
    m_asking.start(AskingMs);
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
    m_unanswered = 0; // also in the middle of a large picture on a slow line
    char head[HeadSize];
    // Peeking leaves the head in the buffer until its block is whole. The state is looked at each
    // time round because a receiver may have closed the connection over the block before.
    while (
        m_socket->state() == QAbstractSocket::ConnectedState && m_socket->peek(head, HeadSize) == HeadSize) {
        const auto size = qFromBigEndian<quint32>(head + 1);
        // Checked before waiting for the data, so that a huge size never makes the buffer fill up
        // to it.
        if (uchar(head[0]) >= KindCount || size > m_largestBlock) {
            m_socket->abort();
            return;
        }
        // Nothing has been consumed yet: the next readyRead begins with the same head again.
        if (m_socket->bytesAvailable() < HeadSize + qint64(size))
            return;
        m_socket->skip(HeadSize);
        const QByteArray data = m_socket->read(size);
        if (head[0] == AreYouThere)
            send(StillHere);
        else if (head[0] != StillHere)
            emit received(Kind(head[0]), data);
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
