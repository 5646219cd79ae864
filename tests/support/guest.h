#pragma once

#include "windowstatus.h"

#include <LinkEngine/classrelay.h>
#include <LinkEngine/classroomlink.h>
#include <LinkEngine/classroomsession.h>
#include <LinkEngine/messagesocket.h>

#include <QLocalSocket>
#include <QTest>

#include <memory>
#include <vector>

#include <sys/socket.h>
#include <unistd.h>

inline Message introduction(quint64 uid, quint8 role = ClassroomSession::Student)
{
    return {Message::Joined, "guest", toBytes(MemberTraits{role, 0, false, 0, 0}), 0, uid};
}

// A connection to the relay that may say anything.
inline std::unique_ptr<MessageSocket> intrude(const QString &room, const QByteArray &bytes = {})
{
    QLocalSocket socket;
    socket.connectToServer(ClassroomLink::addressOf(room));
    const int descriptor = dup(int(socket.socketDescriptor()));
    if (descriptor < 0)
        return nullptr;
    // The relay may hang up before it has heard all.
    const auto written = ::send(descriptor, bytes.constData(), size_t(bytes.size()), MSG_NOSIGNAL);
    return written > 0 || bytes.isEmpty() ? std::make_unique<MessageSocket>(descriptor) : nullptr;
}

// The same to a relay in this process.
inline std::unique_ptr<MessageSocket> connectionTo(ClassRelay &relay)
{
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM, 0, ends) != 0)
        qFatal("no sockets");
    relay.addConnection(ends[0]);
    return std::make_unique<MessageSocket>(ends[1]);
}

// A member of a class in this process that says what he wants.
class Guest final
{
public:
    Guest(std::unique_ptr<MessageSocket> socket, quint64 uid, ClassroomSession::Role role)
        : m_socket(std::move(socket))
    {
        QObject::connect(m_socket.get(), &MessageSocket::received, [this](const Message &message) {
            if (message.kind == Message::Status)
                m_lastAge = message.age();
            if (message.kind == Message::StreamWanted)
                m_hasCaughtUp = true;
            else
                m_heard.push_back(message);
        });
        QObject::connect(m_socket.get(), &MessageSocket::closed, [this] { m_hasCaughtUp = true; });
        m_socket->send(introduction(uid, role));
        m_socket->send({Message::WatchStream, QByteArray::number(uid) + "/mark"});
    }

    Guest(ClassRelay &relay, quint64 uid, ClassroomSession::Role role)
        : Guest(connectionTo(relay), uid, role)
    { }

    void send(const std::vector<Message> &messages)
    {
        for (const Message &message : messages)
            m_socket->send(message);
    }

    // Since the last time: at least all that the relay has got before this call, or until it hung up.
    std::vector<Message> messagesUntilNow()
    {
        m_hasCaughtUp = false;
        m_socket->send({Message::OfferStream, "mark"});
        if (!waitForEvent([this] { return m_hasCaughtUp; }))
            QTest::qFail("The relay does not answer", __FILE__, __LINE__);
        return std::exchange(m_heard, {});
    }

    // What others said to the class of it, without the news of who is there.
    QStringList heardUntilNow()
    {
        QStringList heard;
        for (const Message &message : messagesUntilNow()) {
            const bool isAboutMembers = message.kind == Message::Joined || message.kind == Message::Left
                || message.kind == Message::Ready || message.kind == Message::Authority
                || message.kind == Message::ChannelFilled || message.kind == Message::Confirmed;
            if (!isAboutMembers && !(message.flags & Message::StartOver))
                heard.append(QStringLiteral("%1 %2 %3")
                                 .arg(message.name, textOf(message.data), QString::number(message.uid)));
        }
        return heard;
    }

    qint64 lastAge() const { return m_lastAge; } // ms, of a status

private:
    std::unique_ptr<MessageSocket> m_socket;
    std::vector<Message> m_heard;
    bool m_hasCaughtUp = false;
    qint64 m_lastAge = -1;
};
