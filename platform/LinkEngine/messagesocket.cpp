/*
 * Carries messages over a non-blocking socket, driven by two notifiers of the event loop. What is
 * to leave waits in three queues, and takeNext() chooses from them once the current message is
 * out: ordinary messages first, then sound, then one piece of a picture. Writing and reading may
 * stop in the middle of a message; m_written, m_headerDone and m_bodyDone keep the place. On the
 * way in, receive() fills a message, putTogether() joins the pieces of a picture, and readMore()
 * hands out the result.
 */
#include "messagesocket.h"

#include <QDeadlineTimer>
#include <QPointer>

#include <algorithm>
#include <array>
#include <cerrno>

#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

// Then others have their turn in the event loop.
constexpr int MessagesPerTurn = 100;
constexpr int TurnMs = 10; // a message may take its receiver long
constexpr int FinishTimeoutMs = 1000;

// What lies in the system's buffer can't be overtaken: on a thin line pictures there would hold up a turned
// page for seconds. Everything else is faster through a large one.
constexpr int LiveBuffer = 8 * 1024;
constexpr int UsualBuffer = 104 * 1024;
constexpr int PictureAtOnce = 8 * 1024; // then others have their turn

// Waiting for a slow reader.
constexpr int MostPictures = 3;
constexpr int LatePictureMs = 300;
constexpr int MostSounds = 20;

iovec part(const void *data, size_t size)
{
    // An iovec has no const form, but sendmsg() only reads from it.
    return {const_cast<void *>(data), size};
}

void skip(std::array<iovec, 3> &parts, size_t done)
{
    // With a header of 32 bytes, a name of 5 and data of 100, done = 40 empties the first two
    // parts and leaves 97 bytes of the data, from its fourth on.
    for (iovec &part : parts) {
        const size_t skipped = std::min(done, part.iov_len);
        part.iov_base = static_cast<char *>(part.iov_base) + skipped;
        part.iov_len -= skipped;
        done -= skipped;
    }
}

bool mustWait()
{
    return errno == EAGAIN || errno == EINTR;
}

} // namespace

MessageSocket::MessageSocket(int descriptor, QObject *parent)
    : QObject(parent)
    , m_descriptor(descriptor)
    , m_readable(descriptor, QSocketNotifier::Read)
    , m_writable(descriptor, QSocketNotifier::Write)
{
    fcntl(descriptor, F_SETFL, fcntl(descriptor, F_GETFL) | O_NONBLOCK);
    // A socket with room is writable all the time, so the notifier is on only while something
    // waits.
    m_writable.setEnabled(false);
    connect(&m_readable, &QSocketNotifier::activated, this, &MessageSocket::readMore);
    connect(&m_writable, &QSocketNotifier::activated, this, &MessageSocket::writeMore);
}

MessageSocket::~MessageSocket()
{
    // The notifiers outlive this body, and must not watch a descriptor that is closed and perhaps
    // given out again.
    m_readable.setEnabled(false);
    m_writable.setEnabled(false);
    ::close(m_descriptor);
}

pid_t MessageSocket::program() const
{
    ucred peer{};
    socklen_t size = sizeof(peer);
    getsockopt(m_descriptor, SOL_SOCKET, SO_PEERCRED, &peer, &size);
    return peer.pid;
}

void MessageSocket::send(const Message &message)
{
    if (m_ended)
        return;

    m_outgoing.push_back(message);
    m_backlog += message.size();
    // If the notifier is on, writeMore() comes by itself from the event loop.
    if (!m_writable.isEnabled())
        writeMore();
    // Checked after the attempt to write, so that only what really waits counts.
    if (m_backlog > m_maxBacklog)
        close();
}

bool MessageSocket::sendLive(const Message &message)
{
    if (m_ended)
        return false;
    if (message.kind == Message::Sound)
        sendSound(message);
    else if (!sendPicture(message))
        return false;
    if (!m_writable.isEnabled())
        writeMore();
    return true;
}

bool MessageSocket::sendPicture(const Message &message)
{
    const auto isSameStream = [&message](const Message &other) { return other.name == message.name; };
    const auto isLate
        = [&](const Message &other) { return isSameStream(other) && other.age() > LatePictureMs; };
    // A fourth waiting picture of a stream is one too many, and so is any new one while an older
    // waits for more than 300 ms.
    if (std::count_if(m_pictures.begin(), m_pictures.end(), isSameStream) < MostPictures
        && std::none_of(m_pictures.begin(), m_pictures.end(), isLate)) {
        m_pictures.push_back(message);
        return true;
    }
    // A picture that is partly out has to be finished, or the other end would join its beginning
    // to the next picture.
    const auto firstUnsent = m_pictures.begin() + (m_pictureSent > 0 ? 1 : 0);
    m_pictures.erase(std::remove_if(firstUnsent, m_pictures.end(), isSameStream), m_pictures.end());
    m_hasDropped = true;
    return false;
}

void MessageSocket::sendSound(const Message &message)
{
    const auto isSameStream = [&message](const Message &other) { return other.name == message.name; };
    // The 21st sound pushes out the oldest of the same stream; others keep theirs.
    if (std::count_if(m_sounds.begin(), m_sounds.end(), isSameStream) >= MostSounds)
        m_sounds.erase(std::find_if(m_sounds.begin(), m_sounds.end(), isSameStream));
    m_sounds.push_back(message);
}

bool MessageSocket::isLiveIdle() const
{
    // The last piece leaves the queue before it is written, so m_current counts too.
    return m_sounds.empty() && m_pictures.empty() && !(m_current.isLive() && isWriting());
}

void MessageSocket::sendKept(const Message &message)
{
    if (m_ended)
        return;
    m_writable.setEnabled(true); // there may be many: they leave in turns
    // The limit grows with each kept message, and writeMore() sets it back once m_outgoing is
    // empty.
    m_maxBacklog = qMin(m_maxBacklog + message.size(), MaxKeptBacklog);
    send(message);
}

void MessageSocket::finish()
{
    const QDeadlineTimer deadline(FinishTimeoutMs);
    m_sounds.clear();
    m_pictures.clear();
    // The current message is completed even if it is live, since the other end could not read on
    // after half of one. If the connection breaks, writeMore() empties the queues and the loop
    // ends.
    while (isWriting() || !m_outgoing.empty()) {
        pollfd writable{m_descriptor, POLLOUT, 0};
        if (::poll(&writable, 1, int(deadline.remainingTime())) <= 0)
            return;
        writeMore();
    }
}

void MessageSocket::limitBuffer(bool isForLive)
{
    // Spares a system call when the kind of traffic stays the same.
    if (std::exchange(m_isBufferSmall, isForLive) != isForLive)
        setsockopt(m_descriptor, SOL_SOCKET, SO_SNDBUF, isForLive ? &LiveBuffer : &UsualBuffer, sizeof(int));
}

void MessageSocket::writeMore()
{
    const QDeadlineTimer turn(TurnMs);
    while ((isWriting() || takeNext()) && write() && !turn.hasExpired()) { }

    if (m_outgoing.empty())
        m_maxBacklog = MaxBacklog;
    const bool isDone = !isWriting() && m_outgoing.empty() && isLiveIdle();
    m_writable.setEnabled(!isDone);
    // Comes once after any number of drops, and only when nothing at all waits any more.
    if (isDone && std::exchange(m_hasDropped, false))
        emit resumed();
}

// False: the other end has to read first.
bool MessageSocket::write()
{
    // Built again for each attempt. That gives the same bytes, as m_current does not change while
    // it is on its way.
    const MessageHeader header(m_current);
    Parts parts{part(&header, sizeof(header)),
        part(m_current.name.constData(), size_t(m_current.name.size())),
        part(m_current.data.constData(), size_t(m_current.data.size()))};
    skip(parts, size_t(m_written));

    msghdr packet{};
    packet.msg_iov = parts.data();
    packet.msg_iovlen = parts.size();
    // Without MSG_NOSIGNAL, writing to an end that has gone would raise SIGPIPE, which by default
    // ends the program.
    const ssize_t sent = ::sendmsg(m_descriptor, &packet, MSG_NOSIGNAL);
    if (sent < 0 && mustWait())
        return false;
    if (sent < 0) {
        forgetAll(); // the other end has gone. What it sent before is still read, up to its end
        return false;
    }
    m_written += sent;
    if (!m_current.isLive())
        m_backlog -= sent;
    if (!isWriting())
        forgetCurrent();
    return true;
}

bool MessageSocket::takeNext()
{
    Queue *queue = !m_outgoing.empty() ? &m_outgoing : !m_sounds.empty() ? &m_sounds : nullptr;
    if (!queue && m_pictures.empty())
        return false;
    if (queue) {
        m_current = std::move(queue->front());
        queue->pop_front();
    } else {
        m_current = nextPieceOfPicture();
    }
    m_written = 0;
    limitBuffer(m_current.isLive());
    return true;
}

Message MessageSocket::nextPieceOfPicture()
{
    Message piece = m_pictures.front();
    // 20000 bytes leave as 8192, 8192 and 3616, the first two marked Unfinished. Between them
    // takeNext() can let other messages go ahead.
    const bool isLast = piece.data.size() - m_pictureSent <= PictureAtOnce;
    piece.data = piece.data.mid(m_pictureSent, PictureAtOnce);
    if (isLast) {
        m_pictures.pop_front();
        m_pictureSent = 0;
    } else {
        piece.flags |= Message::Unfinished;
        m_pictureSent += PictureAtOnce;
    }
    return piece;
}

void MessageSocket::forgetAll()
{
    m_outgoing.clear();
    m_sounds.clear();
    m_pictures.clear();
    m_pictureSent = 0;
    forgetCurrent();
    m_backlog = 0;
}

void MessageSocket::forgetCurrent()
{
    m_current = {};
    // An empty message still has the size of its header, so m_written must equal that for
    // isWriting() to be false.
    m_written = m_current.size();
}

void MessageSocket::readMore()
{
    // A receiver may delete this socket, so the loop looks at self before any member.
    const QPointer<MessageSocket> self(this);
    const QDeadlineTimer turn(TurnMs);
    for (int i = 0; self && !m_ended && i < MessagesPerTurn && !turn.hasExpired() && receive(); ++i) {
        // Reset before the signal, and m_incoming is moved out: if the receiver runs an event
        // loop, readMore() is entered again and has to find a fresh start.
        m_headerDone = 0;
        if (putTogether())
            emit received(std::exchange(m_incoming, {}));
    }
}

// True when m_incoming is no piece of a picture, or the last one: then it has become the whole.
bool MessageSocket::putTogether()
{
    if (m_incoming.kind != Message::Picture)
        return true;
    // Each piece has passed the limit in receive(); this one is for their sum.
    if (m_begunPicture.size() + m_incoming.data.size() > m_mostIncoming) {
        close();
        return false;
    }
    const bool isLast = !(m_incoming.flags & Message::Unfinished);
    // A picture in one piece is handed on without copying.
    if (isLast && m_begunPicture.isEmpty())
        return true;
    m_begunPicture += m_incoming.data;
    if (isLast)
        m_incoming.data = std::exchange(m_begunPicture, {});
    return isLast;
}

// True when m_incoming is complete.
bool MessageSocket::receive()
{
    if (m_headerDone < sizeof(m_header)) {
        if (!fill({part(&m_header, sizeof(m_header))}, sizeof(m_header), m_headerDone))
            return false;
        // Checked before any room is made for the sizes that the header claims.
        if (!m_header.isValid() || int(m_header.dataSize) > m_mostIncoming) {
            close();
            return false;
        }
        m_incoming = {Message::Kind(m_header.kind), QByteArray(m_header.nameSize, Qt::Uninitialized),
            QByteArray(int(m_header.dataSize), Qt::Uninitialized), m_header.flags, m_header.uid,
            m_header.clientId, qBound(0LL, m_header.time, Message::now()), // members may say anything
            m_header.serial, m_header.keySize, m_header.statusChanges()};
        m_bodyDone = 0;
    }
    return fill(
        {part(m_incoming.name.data(), m_header.nameSize), part(m_incoming.data.data(), m_header.dataSize)},
        size_t(m_header.nameSize) + m_header.dataSize, m_bodyDone);
}

// Reads what has come. True when all parts are full.
bool MessageSocket::fill(Parts parts, size_t size, size_t &done)
{
    // A message without name and data has nothing to read, and readv() of no bytes returns 0,
    // which below means that the other end has gone.
    if (done == size)
        return true;

    skip(parts, done);
    const ssize_t got = ::readv(m_descriptor, parts.data(), int(parts.size()));
    if (got > 0)
        done += size_t(got);
    else if (got == 0 || !mustWait())
        close();
    return done == size;
}

void MessageSocket::close()
{
    if (m_ended)
        return;
    m_ended = true;
    forgetAll();
    m_readable.setEnabled(false);
    m_writable.setEnabled(false);
    // Queued, so that whoever is in the middle of a call here does not meet the receiver's
    // reaction, such as deleting this socket.
    QMetaObject::invokeMethod(this, &MessageSocket::closed, Qt::QueuedConnection);
}
