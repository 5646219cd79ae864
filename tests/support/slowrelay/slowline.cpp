/*
 * Carries bytes between two sockets, each direction with a queue and a timer of its own. Bytes
 * that are read get a due time, wait in the queue and are sent once the clock reaches it. An empty
 * piece in the queue stands for the end of the stream, so the closing travels behind the data.
 * Delay, rate and gap are shared by both directions and stay zero until the member's first bytes
 * tell which line is his.
 */
#include "slowline.h"

#include <LinkEngine/messageheader.h>

#include <QRandomGenerator>

#include <cerrno>

#include <fcntl.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr int GapEvery = 12000; // ms, or twice as long as a long gap
constexpr quint64 FirstUser = 1000;
constexpr int LargestPiece = 4096;
constexpr int LineBuffer = 16 * 1024; // of a thin line, before its sender has to wait

} // namespace

SlowLine::SlowLine(int member, int relay, QObject *parent)
    : QObject(parent)
    , m_up{member, relay, {member, QSocketNotifier::Read}}
    , m_down{relay, member, {relay, QSocketNotifier::Read}}
{
    m_clock.start();
    for (Way *way : {&m_up, &m_down}) {
        fcntl(way->from, F_SETFL, fcntl(way->from, F_GETFL) | O_NONBLOCK);
        way->timer.setSingleShot(true);
        way->timer.setTimerType(Qt::PreciseTimer);
        connect(&way->readable, &QSocketNotifier::activated, this, [this, way] { read(*way); });
        connect(&way->timer, &QTimer::timeout, this, [this, way] { write(*way); });
    }
}

SlowLine::~SlowLine()
{
    // The two "from" are the member's and the relay's socket; "to" names the same pair crosswise,
    // so this closes each once.
    close(m_up.from);
    close(m_down.from);
}

// "150,400:125,20::5000": the delay of the teacher, of the first student and so on; after a colon the bytes
// that pass in a ms, then for how long the line stands still now and then.
void SlowLine::chooseLine(const QByteArray &introduction)
{
    // Set even if the piece is too short for a header: there is one try, and without it the line
    // stays without delay.
    m_isChosen = true;
    MessageHeader header;
    if (size_t(introduction.size()) < sizeof(header))
        return;
    memcpy(&header, introduction.constData(), sizeof(header));
    // User 1002 gets the third entry, "20::5000": delay 20, any rate, gap 5000. A missing entry or
    // part becomes 0.
    const QByteArrayList parts
        = qgetenv("QUARNEL_LINES").split(',').value(int(header.uid - FirstUser)).split(':');
    m_delay = parts.value(0).toInt();
    m_rate = parts.value(1).toInt();
    m_gap = parts.value(2).toInt();
}

qint64 SlowLine::dueFor(Way &way, int bytes) const
{
    const qint64 now = m_clock.elapsed();
    const int more = m_delay > 1 ? int(QRandomGenerator::global()->bounded(m_delay / 2 + 1)) : 0;
    // With a gap of 5000 the period is 12000: a piece read at 20000 finds 4000 left and waits
    // these as well.
    const qint64 every = qMax(GapEvery, 2 * m_gap);
    const qint64 left = every - now % every; // of a gap at the end
    const qint64 standstill = left <= m_gap ? left : 0;
    // Never earlier than the piece before, whatever the random part says: this keeps the order,
    // and the back of the queue is due last.
    way.lastDue = qMax(way.lastDue + (m_rate ? bytes / m_rate : 0), now + m_delay + more + standstill);
    return way.lastDue;
}

void SlowLine::read(Way &way)
{
    QByteArray bytes(LargestPiece, Qt::Uninitialized);
    const ssize_t got = ::read(way.from, bytes.data(), size_t(bytes.size()));
    if (got < 0 && (errno == EAGAIN || errno == EINTR))
        return;
    if (got > 0) {
        bytes.truncate(int(got));
        if (!m_isChosen && &way == &m_up)
            chooseLine(bytes);
    } else {
        bytes.clear(); // the end, which has its turn too
        way.readable.setEnabled(false);
        for (; !way.waiting.empty() && way.waiting.back().due > m_clock.elapsed(); way.waiting.pop_back())
            way.waitingBytes -= way.waiting.back().bytes.size(); // lost with the line
    }
    way.waiting.push_back({dueFor(way, bytes.size()), bytes});
    way.waitingBytes += bytes.size();
    // Unread bytes then pile up in the socket, until the sender feels the thin line.
    if (m_rate && way.waitingBytes > LineBuffer)
        way.readable.setEnabled(false);
    if (!way.timer.isActive())
        way.timer.start(int(qMax(0LL, way.waiting.front().due - m_clock.elapsed())));
}

void SlowLine::write(Way &way)
{
    while (!way.waiting.empty() && way.waiting.front().due <= m_clock.elapsed()) {
        QByteArray &bytes = way.waiting.front().bytes;
        if (bytes.isEmpty()) {
            shutdown(way.to, SHUT_WR);
            if (!m_up.readable.isEnabled() && !m_down.readable.isEnabled())
                deleteLater();
            return;
        }
        const ssize_t sent
            = send(way.to, bytes.constData(), size_t(bytes.size()), MSG_NOSIGNAL | MSG_DONTWAIT);
        if (sent < 0 && errno != EAGAIN && errno != EINTR) {
            deleteLater();
            return;
        }
        // The receiver's buffer is full: what is left stays in front and is tried again in a ms,
        // so nothing overtakes it.
        if (sent < bytes.size()) {
            bytes.remove(0, int(qMax(ssize_t(0), sent)));
            way.waitingBytes -= qMax(ssize_t(0), sent);
            way.timer.start(1);
            return;
        }
        way.waitingBytes -= bytes.size();
        way.waiting.pop_front();
        // Not after the end has been queued: the notifier would report the closed socket again and
        // again.
        if (way.waitingBytes <= LineBuffer && (way.waiting.empty() || !way.waiting.back().bytes.isEmpty()))
            way.readable.setEnabled(true);
    }
    if (!way.waiting.empty())
        way.timer.start(int(qMax(0LL, way.waiting.front().due - m_clock.elapsed())));
}
