/*
 * Writes blocks to a TCP socket on this machine: sendPicture() and sendSound() build a payload
 * with its measures in front, and send() puts size and type before that. The numbers go out
 * big-endian, as QDataStream has it by default, pixels and samples as they lie in memory.
 */
#include "phoneconnection.h"

#include <QDataStream>
#include <QHostAddress>

PhoneConnection::PhoneConnection(quint16 port, QObject *parent)
    : m_socket(new QTcpSocket(parent))
{
    m_socket->connectToHost(QHostAddress::LocalHost, port);
}

void PhoneConnection::send(Type type, const QByteArray &payload)
{
    QDataStream stream(m_socket);
    // The size counts the type's byte too: 100 bytes of payload are announced as 101, and the
    // empty one of start() as 1.
    stream << quint32(payload.size() + 1) << quint8(type);
    stream.writeRawData(payload.constData(), payload.size());
}

void PhoneConnection::sendPicture(const QImage &picture)
{
    QByteArray payload;
    QDataStream stream(&payload, QIODevice::WriteOnly);
    stream << qint32(picture.sizeInBytes()) << qint32(picture.width()) << qint32(picture.height())
           << qint32(picture.format());
    stream.writeRawData(reinterpret_cast<const char *>(picture.constBits()), int(picture.sizeInBytes()));
    send(Picture, payload);
}

void PhoneConnection::sendSound(const QByteArray &pcm)
{
    constexpr qint32 Channels = 2, SampleSize = 2;
    QByteArray payload;
    QDataStream stream(&payload, QIODevice::WriteOnly);
    stream << qint32(pcm.size()) << qint32(0) << Channels << SampleSize;
    stream.writeRawData(pcm.constData(), pcm.size());
    send(Sound, payload);
}
