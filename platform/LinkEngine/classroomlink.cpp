/*
 * Keeps one member connected to the relay of a class and carries messages both ways across broken
 * connections. The first message from the relay makes this side a member, and after a loss its
 * Ready marks the point where waiting work may go out. What is sent before then waits, and what is
 * sent after is written at once and remembered until it is confirmed. When the socket closes,
 * unconfirmed and waiting messages are queued together again, a new connection is made, and the
 * cycle repeats. Incoming strokes and statuses are held back while a newer change of this member
 * is unconfirmed.
 */
#include "classroomlink.h"

#include "classrelay.h"
#include "keptstrokes.h"

#include <KvoBase/helperprogram.h>

#include <QCryptographicHash>
#include <QFile>
#include <QPointer>
#include <QStandardPaths>

#include <cstring>

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace {

constexpr int FirstRetryMs = 5;
constexpr int LongestRetryMs = 1000;

// What the relay has never confirmed by then may be what ends it each time.
constexpr int MostTries = 5;

// No line takes that long unless it stands still.
constexpr int LongestRoundTripMs = 3000;

// Pages still tell what was written in them just before their user lost the authority.
constexpr int LastWordsMs = 500;

// -1 when nobody listens there.
int connectTo(const QString &address)
{
    const QByteArray path = QFile::encodeName(address);
    sockaddr_un target{};
    target.sun_family = AF_UNIX;
    // The >= leaves one byte for the terminating zero, which the zeroed struct already holds.
    if (size_t(path.size()) >= sizeof(target.sun_path))
        return -1;
    memcpy(target.sun_path, path.constData(), size_t(path.size()));

    // Since the socket doesn't block, a relay that can't take the connection right now counts as
    // absent, and tryAgain() comes back later.
    const int descriptor = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    if (connect(descriptor, reinterpret_cast<const sockaddr *>(&target), sizeof(target)) == 0)
        return descriptor;
    close(descriptor);
    return -1;
}

auto is(Message::Kind kind, const QByteArray &name)
{
    // Captures the name by value, so the predicate doesn't depend on the caller's reference.
    return [kind, name](const Message &message) { return message.kind == kind && message.name == name; };
}

Message introductionOf(const ClassroomSession &session)
{
    // The name is cut before it is encoded, so the limit counts UTF-16 units and the bytes can be
    // more: 10 times "ä" makes 20 bytes.
    const MemberTraits traits{session.role, session.groupId, session.isGroupLeader, 0, session.clientType};
    return {Message::Joined, session.userName.left(Message::LongestUserName).toUtf8(), toBytes(traits), 0,
        session.userId, session.clientId};
}

} // namespace

QString ClassroomLink::addressOf(const QString &room)
{
    // The hash gives each room name a file name of fixed length without special characters. With
    // /run/user/1000 as the folder the path has 14 + 9 + 32 = 55 bytes, well within what a Unix
    // socket address holds.
    const QByteArray hash = QCryptographicHash::hash(room.toUtf8(), QCryptographicHash::Sha256).toHex();
    return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + QStringLiteral("/quarnel-")
        + QString::fromLatin1(hash.left(32));
}

ClassroomLink::ClassroomLink(const ClassroomSession &session)
    : m_session(session)
    , m_address(session.isLocal ? QString() : addressOf(session.room))
    , m_ownRelay(session.isLocal ? std::make_unique<ClassRelay>() : nullptr)
    , m_retryMs(FirstRetryMs)
{
    m_lastWords.setSingleShot(true);
    connect(&m_lastWords, &QTimer::timeout, this, &ClassroomLink::sendAnswers);
    connectToRelay();
}

ClassroomLink::~ClassroomLink()
{
    if (!m_socket || m_ownRelay)
        return;
    // A relay that has not answered yet gets no goodbye, as this side doesn't count itself a
    // member.
    if (m_isMember)
        m_socket->send({Message::Left});
    m_socket->finish();
}

void ClassroomLink::connectToRelay()
{
    int descriptor = -1;
    if (m_ownRelay) {
        int ends[2];
        // A class without others takes the same way through a relay, only within this process: one
        // end goes to the relay, the other is used like a connected socket.
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) == 0) {
            m_ownRelay->addConnection(ends[0]);
            descriptor = ends[1];
        }
    } else {
        descriptor = connectTo(m_address);
    }
    if (descriptor < 0) {
        tryAgain();
        return;
    }

    m_socket = std::make_unique<MessageSocket>(descriptor);
    connect(m_socket.get(), &MessageSocket::received, this, &ClassroomLink::receive);
    connect(m_socket.get(), &MessageSocket::closed, this, &ClassroomLink::leaveSocket);
    // Must be the first message: until it comes the relay counts the connection among its
    // strangers.
    m_socket->send(introductionOf(m_session));
}

// A relay needs a moment to start. When none is there after a second, another one is started.
void ClassroomLink::tryAgain()
{
    // True on the first failure and then on each one at the longest delay. The delays 5, 10, 20 up
    // to 640 ms add up to 1275 ms, which is the time a started relay has before the next start.
    if (!m_ownRelay && (m_retryMs == FirstRetryMs || m_retryMs == LongestRetryMs))
        startRelay();
    if (m_retryMs == LongestRetryMs)
        qWarning("No relay answers at %s", qPrintable(m_address));
    QTimer::singleShot(m_retryMs, this, &ClassroomLink::connectToRelay);
    m_retryMs = qMin(2 * m_retryMs, LongestRetryMs);
}

void ClassroomLink::startRelay() const
{
    const QString chosen = qEnvironmentVariable("QUARNEL_RELAY");
    HelperProgram::start(
        chosen.isEmpty() ? HelperProgram::find(QStringLiteral("quarnel-relay")) : chosen, {m_address});
}

void ClassroomLink::receive(const Message &message)
{
    // Any message will do, as the relay's first one shows that it has taken this member in.
    if (!m_isMember)
        becomeMember();

    if (message.kind == Message::Confirmed) {
        confirm(message);
        return;
    }

    if (message.kind == Message::Status && !m_isUpToDate)
        forgetOutdated(message);
    // If the receiver destroys this link, the pointer turns null, and none of its members may be
    // touched below.
    const QPointer<MessageSocket> socket = m_socket.get(); // the receiver may leave the class
    if (!isOvertaken(message))
        emit received(message);
    else if (message.kind == Message::Status)
        emit overtaken(message);
    if (socket && message.kind == Message::Ready) {
        // Reset only here, so a line that breaks again before Ready still counts from its first
        // loss.
        const qint64 lostSince = std::exchange(m_lostSince, 0);
        if (lostSince != 0 && message.time > lostSince)
            emit classHadEnded();
        sendWaiting();
    }
    AuthorityChange change{};
    if (socket && message.flags & Message::AnswerWhenSeen)
        answer(message);
    else if (socket && message.kind == Message::Authority && fromBytes(message.data, change)
        && change.uid == m_session.userId)
        sendAnswers(); // this member has it again
}

// The relay counts the answers, and doesn't ask which is which.
void ClassroomLink::answer(const Message &news)
{
    // While the timer runs, answers to later news are held back too and go out together, one Seen
    // for each.
    ++m_unanswered;
    if (news.kind == Message::Authority)
        m_lastWords.start(LastWordsMs);
    if (!m_lastWords.isActive())
        sendAnswers();
}

void ClassroomLink::sendAnswers()
{
    m_lastWords.stop();
    for (; m_unanswered > 0; --m_unanswered)
        m_socket->send({Message::Seen});
}

void ClassroomLink::becomeMember()
{
    m_isMember = true;
    m_retryMs = FirstRetryMs;
    // On the first connection nothing can be outdated, so waiting messages go out at once. After a
    // loss they stay until Ready, so that forgetOutdated() can first compare them with what the
    // class has kept.
    if (!m_wasLost)
        sendWaiting();
    for (const QByteArray &channel : qAsConst(m_channels))
        m_socket->send({Message::OpenChannel, channel, {}, Message::StartOver | Message::SendBack});
}

// This member has changed the same since, and all others get that change after this one.
bool ClassroomLink::isOvertaken(const Message &message) const
{
    switch (message.kind) {
    case Message::Stroke:
        return m_unconfirmedClearings.contains(message.name);
    case Message::Status:
        // A status without data is passed on even when one of this member's is unconfirmed.
        return !message.data.isEmpty() && countUnconfirmed(Message::Status, message.name) > 0;
    default:
        return false;
    }
}

int ClassroomLink::countUnconfirmed(Message::Kind kind, const QByteArray &name) const
{
    return int(std::count_if(m_unconfirmed.begin(), m_unconfirmed.end(), is(kind, name)));
}

int ClassroomLink::countOnTheirWay(const QByteArray &statusName) const
{
    return countUnconfirmed(Message::Status, statusName)
        + int(std::count_if(m_waiting.begin(), m_waiting.end(), is(Message::Status, statusName)));
}

bool ClassroomLink::waitsLongFor(const QByteArray &name) const
{
    return std::any_of(m_unconfirmed.begin(), m_unconfirmed.end(),
        [&name](const Message &sent) { return sent.name == name && sent.age() > LongestRoundTripMs; });
}

void ClassroomLink::confirm(const Message &message)
{
    // Any confirmation shows that the relay survives what it is sent, so the count of tries starts
    // over.
    m_tries = 0;
    Confirmation confirmation{};
    const auto place = std::find_if(m_unconfirmed.begin(), m_unconfirmed.end(),
        [&message](const Message &sent) { return sent.serial == message.serial; });
    if (place == m_unconfirmed.end() || !fromBytes(message.data, confirmation))
        return;
    const Message sent = *place;
    m_unconfirmed.erase(place);
    if (sent.kind == Message::ClearStrokes) {
        // The entry has to go at zero, because isOvertaken() only asks whether the channel is
        // there and would go on dropping its strokes.
        if (--m_unconfirmedClearings[sent.name] == 0)
            m_unconfirmedClearings.remove(sent.name);
        emit boardCleared(sent.name);
    }
    // The age runs from the call of send(), so time spent waiting for a connection counts too. A
    // refusal of work that was not late raises no signal here.
    const bool isLate = sent.flags & Message::Late || sent.age() > LongestRoundTripMs;
    if (isLate && confirmation.answer == Confirmation::NoRight)
        emit lateWorkRefused();
    if (confirmation.answer == Confirmation::NoRoom)
        emit boardsAreFull();
    if (confirmation.windowNumber > 0)
        emit windowCounted(ClassMemory::subjectOf(sent).second, confirmation.windowNumber);
}

void ClassroomLink::leaveSocket()
{
    // This runs inside a signal of that very socket, so it may not be deleted before control is
    // back in the event loop.
    m_socket.release()->deleteLater();
    m_unanswered = 0;
    m_lastWords.stop();
    if (!m_isMember) {
        tryAgain(); // that relay was about to end
        return;
    }

    m_isMember = false;
    m_isUpToDate = false;
    m_wasLost = true;
    m_lostSince = m_lostSince != 0 ? m_lostSince : Message::now();
    // Grows only when a connection ends with something unconfirmed. Five such losses in a row keep
    // the messages, the sixth drops them.
    m_tries = m_unconfirmed.empty() ? 0 : m_tries + 1;
    if (m_tries > MostTries)
        m_unconfirmed.clear();
    const std::vector<Message> waiting = std::exchange(m_waiting, {});
    m_waitingSize = 0;
    // Unconfirmed messages were sent before those still waiting, so they are queued first to keep
    // their order. The size is counted anew from 0, and the backlog limit of send() is not applied
    // to them.
    std::for_each(
        m_unconfirmed.begin(), m_unconfirmed.end(), [this](const Message &message) { wait(message); });
    std::for_each(waiting.begin(), waiting.end(), [this](const Message &message) { wait(message); });
    m_unconfirmed.clear();
    m_unconfirmedClearings.clear();
    QTimer::singleShot(0, this, &ClassroomLink::connectToRelay);
    emit lost();
}

bool ClassroomLink::send(Message message)
{
    if (!message.fits()) {
        qWarning("Too long for the class: %s, %d bytes", message.name.constData(), message.data.size());
        return false;
    }
    // Set once here and kept when the message is sent again: forgetOutdated() compares this time,
    // and confirm() finds the message by its serial.
    message.time = Message::now();
    message.serial = ++m_serial;
    if (m_isUpToDate) {
        write(message);
        return true;
    }

    if (m_waitingSize + message.size() > MessageSocket::MaxBacklog)
        return false;
    wait(message);
    return true;
}

void ClassroomLink::wait(const Message &message)
{
    m_waitingSize += message.size();
    // A new message can replace queued ones, whose sizes then have to leave the total.
    for (const Message &replaced : KeptStrokes::addTo(m_waiting, message))
        m_waitingSize -= replaced.size();
}

// What somebody else has said since the line broke. Of a status that names its changes the relay may still
// take some. It also takes the closing of a film that has only played on.
void ClassroomLink::forgetOutdated(const Message &status)
{
    // A full status of time 100 is dropped when another of the same name arrives with time 120,
    // but stays when that one has time 90.
    const auto isOutdated = [&status](const Message &waiting) {
        return waiting.kind == Message::Status && waiting.name == status.name && !waiting.changes
            && !waiting.data.isEmpty() && waiting.time < status.time;
    };
    // The sizes are taken off first, since remove_if leaves unspecified contents behind the kept
    // messages.
    for (const Message &waiting : m_waiting)
        m_waitingSize -= isOutdated(waiting) ? waiting.size() : 0;
    m_waiting.erase(std::remove_if(m_waiting.begin(), m_waiting.end(), isOutdated), m_waiting.end());
}

void ClassroomLink::sendWaiting()
{
    m_isUpToDate = true;
    for (Message &waiting : m_waiting) {
        if (m_wasLost) {
            // Strokes for a channel closed during the break are left out. On the first connection
            // they still go out.
            if (waiting.kind == Message::Stroke && m_closedChannels.contains(waiting.name))
                continue;
            waiting.flags |= Message::Late;
        }
        write(waiting);
    }
    m_waiting.clear();
    m_waitingSize = 0;
    m_closedChannels.clear();
}

bool ClassroomLink::sendLive(const Message &message)
{
    // Never queued: without a membership the picture or sound is simply dropped.
    return m_isMember && message.fits() && m_socket->sendLive(message);
}

bool ClassroomLink::isLiveIdle() const
{
    return m_isMember && m_socket->isLiveIdle();
}

void ClassroomLink::write(const Message &message)
{
    m_socket->send(message);
    // The copy is what leaveSocket() queues again if the connection breaks before the answer.
    if (message.isConfirmed())
        m_unconfirmed.push_back(message);
    if (message.kind == Message::ClearStrokes)
        ++m_unconfirmedClearings[message.name];
}

void ClassroomLink::openChannel(const QByteArray &name)
{
    // Closing and reopening a channel during a break thus keeps its waiting strokes.
    m_closedChannels.remove(name);
    // A channel that is already open here is asked for from its beginning.
    const quint8 startOver = m_channels.contains(name) ? Message::StartOver : 0;
    m_channels.insert(name);
    if (m_isMember)
        m_socket->send({Message::OpenChannel, name, {}, quint8(startOver | Message::SendBack)});
}

void ClassroomLink::closeChannel(const QByteArray &name)
{
    if (!m_isUpToDate)
        m_closedChannels.insert(name);
    if (m_channels.remove(name) && m_isMember)
        m_socket->send({Message::CloseChannel, name});
}
