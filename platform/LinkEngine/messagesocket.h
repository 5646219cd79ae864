#pragma once

#include "message.h"

#include <QObject>
#include <QSocketNotifier>

#include <array>
#include <deque>

#include <sys/uio.h>

// One end of the connection between a member and the relay. Whole messages go in and come out, in order; no
// call but finish() blocks.
//
// It works on the bare socket, since a QLocalSocket takes ten times as long for a message of a megabyte.
class MessageSocket final : public QObject
{
    Q_OBJECT

public:
    static constexpr int MaxNameSize = 4096;
    static constexpr int MaxDataSize = 16 * 1024 * 1024;
    static constexpr qint64 MaxBacklog = 64 * 1024 * 1024;

    static qint64 sizeOf(const Message &message); // on the way
    static bool fits(const Message &message);

    // Takes over a connected socket.
    explicit MessageSocket(int descriptor, QObject *parent = nullptr);
    ~MessageSocket() override;

    // The connection ends when more than MaxBacklog waits for an end that does not read.
    void send(const Message &message);
    // The same for what the class has kept, which may be any amount.
    void sendKept(const Message &message);
    // Waits until all is sent, but not for long.
    void finish();

signals:
    // The receiver may run an event loop: the next messages come from there.
    void received(const Message &message);
    // The other end has gone, did not read or sent what is no message. Comes from the event loop, last of
    // all.
    void closed();

private:
    struct Header
    {
        quint32 magic = 0;
        quint32 dataSize = 0;
        quint64 uid = 0;
        quint16 nameSize = 0;
        quint8 kind = 0;
        quint8 flags = 0;
        quint8 clientId = 0;
        quint8 unused[3] = {};
    };

    using Parts = std::array<iovec, 3>;

    static Header headerOf(const Message &message);
    static bool isValid(const Header &header);

    void readMore();
    bool receive();
    bool fill(Parts parts, size_t size, size_t &done);
    void writeMore();
    void end();

    const int m_descriptor;
    QSocketNotifier m_readable;
    QSocketNotifier m_writable;
    bool m_ended = false;

    Header m_header;
    size_t m_headerDone = 0;
    Message m_incoming; // complete when m_bodyDone says so
    size_t m_bodyDone = 0;

    std::deque<Message> m_outgoing;
    size_t m_firstDone = 0;
    qint64 m_backlog = 0;
    qint64 m_maxBacklog = MaxBacklog;
};
