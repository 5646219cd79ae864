#include "mediaclient.h"

#include <LinkEngine/model.h>

#include <QUdpSocket>

IPAddress Relay::TcpClientBase::getLocalAddress() const
{
    // Nothing is sent: this only asks the system for the way out.
    QUdpSocket socket;
    socket.connectToHost(QHostAddress(QStringLiteral("192.0.2.1")), 9);
    return IPAddress(
        socket.localAddress().isNull() ? QHostAddress(QHostAddress::LocalHost) : socket.localAddress());
}

std::shared_ptr<Relay::MediaClient> Relay::MediaClient::getInstance()
{
    return Model::getInstance() ? std::make_shared<MediaClient>() : nullptr;
}
