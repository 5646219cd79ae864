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

constexpr int MessagesPerTurn = 100; // then others have their turn in the event loop
constexpr int FinishTimeoutMs = 1000;

// What lies in the system's buffer can't be overtaken: on a thin line pictures there would hold up a turned
// page for seconds. Everything else is faster through a large one.
constexpr int LiveBuffer = 16 * 1024;
constexpr int UsualBuffer = 104 * 1024;

// Waiting for a slow reader.
constexpr int MostPictures = 3;
constexpr int MostSounds = 20;

iovec part(const void *data, size_t size)
{
    return {const_cast<void *>(data), size};
}

void skip(std::array<iovec, 3> &parts, size_t done)
{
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
    m_writable.setEnabled(false);
    connect(&m_readable, &QSocketNotifier::activated, this, &MessageSocket::readMore);
    connect(&m_writable, &QSocketNotifier::activated, this, &MessageSocket::writeMore);
}

MessageSocket::~MessageSocket()
{
    m_readable.setEnabled(false);
    m_writable.setEnabled(false);
    ::close(m_descriptor);
}

void MessageSocket::send(const Message &message)
{
    if (m_ended)
        return;

    m_outgoing.push_back(message);
    m_backlog += message.size();
    if (!m_writable.isEnabled())
        writeMore();
    if (m_backlog > m_maxBacklog)
        close();
}

bool MessageSocket::sendLive(const Message &message)
{
    if (m_ended)
        return false;

    const auto isSameStream = [&message](const Message &other) {
        return other.kind == message.kind && other.name == message.name;
    };
    const int waiting = int(std::count_if(m_live.begin(), m_live.end(), isSameStream));
    if (waiting >= (message.kind == Message::Picture ? MostPictures : MostSounds)) {
        const auto first = m_live.begin() + (m_current == &m_live && m_firstDone > 0 ? 1 : 0);
        if (message.kind == Message::Picture) {
            m_live.erase(std::remove_if(first, m_live.end(), isSameStream), m_live.end());
            m_hasDropped = true;
            return false;
        }
        m_live.erase(std::find_if(first, m_live.end(), isSameStream));
    }
    // Sound doesn't wait for pictures.
    const auto begun = m_live.begin() + (m_current == &m_live && m_firstDone > 0 ? 1 : 0);
    const auto place = message.kind == Message::Picture
        ? m_live.end()
        : std::find_if(
            begun, m_live.end(), [](const Message &other) { return other.kind == Message::Picture; });
    m_live.insert(place, message);
    if (!m_writable.isEnabled())
        writeMore();
    return true;
}

std::deque<Message> *MessageSocket::nextQueue()
{
    if (m_firstDone == 0)
        m_current = !m_outgoing.empty() ? &m_outgoing : !m_live.empty() ? &m_live : nullptr;
    return m_current;
}

void MessageSocket::sendKept(const Message &message)
{
    m_maxBacklog = qMin(m_maxBacklog + message.size(), MaxKeptBacklog);
    send(message);
}

void MessageSocket::finish()
{
    const QDeadlineTimer deadline(FinishTimeoutMs);
    m_live.erase(m_live.begin() + (m_current == &m_live && m_firstDone > 0 ? 1 : 0), m_live.end());
    while (!m_outgoing.empty()) {
        pollfd writable{m_descriptor, POLLOUT, 0};
        if (::poll(&writable, 1, int(deadline.remainingTime())) <= 0)
            return;
        writeMore();
    }
}

void MessageSocket::limitBuffer(bool isForLive)
{
    if (std::exchange(m_isBufferSmall, isForLive) != isForLive)
        setsockopt(m_descriptor, SOL_SOCKET, SO_SNDBUF, isForLive ? &LiveBuffer : &UsualBuffer, sizeof(int));
}

void MessageSocket::writeMore()
{
    while (std::deque<Message> *queue = nextQueue()) {
        limitBuffer(queue == &m_live);
        const Message &first = queue->front();
        const MessageHeader header(first);
        Parts parts{part(&header, sizeof(header)), part(first.name.constData(), size_t(first.name.size())),
            part(first.data.constData(), size_t(first.data.size()))};
        skip(parts, m_firstDone);

        msghdr packet{};
        packet.msg_iov = parts.data();
        packet.msg_iovlen = parts.size();
        const ssize_t sent = ::sendmsg(m_descriptor, &packet, MSG_NOSIGNAL);
        if (sent < 0 && mustWait())
            break;
        if (sent < 0) {
            // The other end has gone. What it sent before is still read, up to its end.
            m_outgoing.clear();
            m_live.clear();
            m_firstDone = 0;
            m_backlog = 0;
            break;
        }

        m_firstDone += size_t(sent);
        if (queue == &m_outgoing)
            m_backlog -= sent;
        if (qint64(m_firstDone) == first.size()) {
            queue->pop_front();
            m_firstDone = 0;
        }
    }
    if (m_outgoing.empty())
        m_maxBacklog = MaxBacklog;
    const bool isDone = m_outgoing.empty() && m_live.empty();
    m_writable.setEnabled(!isDone);
    if (isDone && std::exchange(m_hasDropped, false))
        emit resumed();
}

void MessageSocket::readMore()
{
    const QPointer<MessageSocket> self(this);
    for (int i = 0; self && !m_ended && i < MessagesPerTurn && receive(); ++i) {
        m_headerDone = 0;
        emit received(std::exchange(m_incoming, {}));
    }
}

// True when m_incoming is complete.
bool MessageSocket::receive()
{
    if (m_headerDone < sizeof(m_header)) {
        if (!fill({part(&m_header, sizeof(m_header))}, sizeof(m_header), m_headerDone))
            return false;
        if (!m_header.isValid()) {
            close();
            return false;
        }
        m_incoming = {Message::Kind(m_header.kind), QByteArray(m_header.nameSize, Qt::Uninitialized),
            QByteArray(int(m_header.dataSize), Qt::Uninitialized), m_header.flags, m_header.uid,
            m_header.clientId, m_header.time};
        m_bodyDone = 0;
    }
    return fill(
        {part(m_incoming.name.data(), m_header.nameSize), part(m_incoming.data.data(), m_header.dataSize)},
        size_t(m_header.nameSize) + m_header.dataSize, m_bodyDone);
}

// Reads what has come. True when all parts are full.
bool MessageSocket::fill(Parts parts, size_t size, size_t &done)
{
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
    m_outgoing.clear();
    m_live.clear();
    m_firstDone = 0;
    m_readable.setEnabled(false);
    m_writable.setEnabled(false);
    QMetaObject::invokeMethod(this, &MessageSocket::closed, Qt::QueuedConnection);
}
