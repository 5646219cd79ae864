#pragma once

#include <QHostAddress>

#include <memory>
#include <string>

class IPAddress final
{
public:
    explicit IPAddress(const QHostAddress &address)
        : m_address(address)
    { }

    std::string toString() const { return m_address.toString().toStdString(); }

private:
    QHostAddress m_address;
};

namespace Relay {

class TcpClientBase
{
public:
    // This computer's end of the connection: where others of the same network reach it.
    IPAddress getLocalAddress() const;
};

// The connection to the class's media server.
class MediaClient final : public TcpClientBase
{
public:
    static std::shared_ptr<MediaClient> getInstance(); // empty outside a class
};

} // namespace Relay
