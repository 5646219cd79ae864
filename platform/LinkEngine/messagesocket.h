#pragma once

#include "messageheader.h"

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
    static constexpr qint64 MaxBacklog = 64 * 1024 * 1024;
    static constexpr qint64 MaxKeptBacklog = 5 * MaxBacklog;

    // Takes over a connected socket.
    explicit MessageSocket(int descriptor, QObject *parent = nullptr);
    ~MessageSocket() override;

    pid_t program() const; // at the other end, on this computer

    // The connection ends at longer data from the other end.
    void limitIncoming(int size) { m_mostIncoming = size; }
    // The connection ends when more than MaxBacklog waits for an end that does not read.
    void send(const Message &message);
    // The same for what the class has kept, which may be more: up to MaxKeptBacklog.
    void sendKept(const Message &message);
    // Pictures and sound: everything else overtakes them, also in the middle of a picture, and they are never
    // counted in the backlog. When the other end is slow, the stream's waiting pictures are dropped with this
    // one, and of its sound the oldest. False: it was dropped; resumed() follows when the other end reads
    // again.
    bool sendLive(const Message &message);
    bool isLiveIdle() const;
    // Waits until all is sent, but not for long.
    void finish();
    // Gives the other end up: closed() follows.
    void close();

signals:
    void resumed();
    // The receiver may run an event loop: the next messages come from there.
    void received(const Message &message);
    // The other end has gone, did not read or sent what is no message. Comes from the event loop, last of
    // all.
    void closed();

private:
    using Parts = std::array<iovec, 3>;
    using Queue = std::deque<Message>;

    void readMore();
    bool receive();
    bool fill(Parts parts, size_t size, size_t &done);
    bool putTogether();

    bool sendPicture(const Message &message);
    void sendSound(const Message &message);
    void writeMore();
    bool write();
    bool isWriting() const { return m_written < m_current.size(); }
    bool takeNext();
    Message nextPieceOfPicture();
    void forgetAll();
    void forgetCurrent();
    void limitBuffer(bool isForLive);

    const int m_descriptor;
    QSocketNotifier m_readable;
    QSocketNotifier m_writable;
    bool m_ended = false;

    MessageHeader m_header;
    size_t m_headerDone = 0;
    int m_mostIncoming = Message::MaxDataSize;
    Message m_incoming; // complete when m_bodyDone says so
    size_t m_bodyDone = 0;
    QByteArray m_begunPicture; // what has come of it

    Queue m_outgoing;
    Queue m_sounds;
    Queue m_pictures;
    int m_pictureSent = 0; // of the first one's data
    Message m_current; // on its way
    qint64 m_written = Message::HeaderSize;
    bool m_hasDropped = false;
    bool m_isBufferSmall = false;
    qint64 m_backlog = 0;
    qint64 m_maxBacklog = MaxBacklog;
};
