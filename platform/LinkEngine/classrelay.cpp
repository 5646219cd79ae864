#include "classrelay.h"

#include "classroomsession.h"
#include "journalwriter.h"

#include <mole/molename.h>
#include <mole/windowhead.h>

#include <algorithm>

using MOLE::WindowRules;

namespace {

// Far above what a client does: the connection ends.
constexpr size_t MostUnseen = 10000;
constexpr int MostChannels = 10000;

// Together fewer than the files that a process may have open.
constexpr size_t MostMembers = 500;
constexpr size_t MostStrangers = 100;
constexpr int IntroductionMs = 10000;

// For so long a member who loses authority may not have heard of it, or may still send what was done before:
// the line has stood still, or was lost.
constexpr int LastWordsMs = 30000;

constexpr int BetweenFullBoardsMs = 60000;

// No line takes that long unless it stood still. Then others may have turned the page since.
constexpr int LongestWayToWindowMs = 1000;
// Strokes aren't turned back as a page is. On a slow line with others who draw, "Clear" would never succeed.
constexpr int LongestWayToBoardMs = 5000;

constexpr int LongestOfNoWindow = 16 * 1024; // bytes; some file ids
constexpr int LongestFirstStroke = 64; // that comes with a clearing

constexpr qint64 SmallJournal = 1024 * 1024;

// What all members see. Other messages are about their sender, or reach only members who ask for them.
bool changesTheClass(Message::Kind kind)
{
    switch (kind) {
    case Message::Authority:
    case Message::Status:
    case Message::AntMove:
    case Message::Stroke:
    case Message::ClearStrokes:
        return true;
    case Message::Joined:
    case Message::Left:
    case Message::Ready:
    case Message::Confirmed:
    case Message::Seen:
    case Message::ChannelFilled:
    case Message::OpenChannel:
    case Message::CloseChannel:
    case Message::OfferStream:
    case Message::EndStream:
    case Message::WatchStream:
    case Message::LeaveStream:
    case Message::StreamWanted:
    case Message::StreamUnwanted:
    case Message::Picture:
    case Message::Sound:
        return false;
    }
    return true;
}

// Such a window isn't there any more after a breakdown, but no password lies on the disk.
bool holdsPassword(const Message &message)
{
    return message.kind == Message::Status && MOLE::WindowHead(message.data).has(WindowRules::HoldsPassword);
}

} // namespace

ClassRelay::ClassRelay(QObject *parent)
    : QObject(parent)
{ }

ClassRelay::~ClassRelay() = default;

void ClassRelay::addConnection(int descriptor)
{
    auto *socket = new MessageSocket(descriptor, this);
    connect(socket, &MessageSocket::received, this,
        [this, socket](const Message &message) { receive(socket, message); });
    connect(socket, &MessageSocket::closed, this, [this, socket] { remove(socket); });
    connect(socket, &MessageSocket::resumed, this, [this, socket] { m_live.resume(socket); });

    socket->limitIncoming(sizeof(MemberTraits));
    QTimer::singleShot(IntroductionMs, socket, [this, socket] { forgetStranger(socket); });
    m_strangers.push_back(socket);
    if (m_strangers.size() > MostStrangers)
        forgetStranger(m_strangers.front());
}

void ClassRelay::forgetStranger(MessageSocket *socket)
{
    if (std::find(m_strangers.begin(), m_strangers.end(), socket) != m_strangers.end())
        remove(socket);
}

void ClassRelay::receive(MessageSocket *socket, const Message &message)
{
    const auto sender = std::find_if(m_members.begin(), m_members.end(),
        [socket](const Member &member) { return member.socket == socket; });
    const bool makesSense = sender == m_members.end() ? admit(socket, message) : handle(*sender, message);
    if (!makesSense)
        remove(socket);
    writeJournal();
}

// --- Members

bool ClassRelay::admit(MessageSocket *socket, const Message &introduction)
{
    MemberTraits traits;
    if (introduction.kind != Message::Joined || !fromBytes(introduction.data, traits) || !makeRoom(socket))
        return false;
    m_strangers.erase(std::find(m_strangers.begin(), m_strangers.end(), socket));
    // Else one program could fill the relay's memory with messages that it begins on all its connections.
    socket->limitIncoming(Message::MaxDataSize / (1 + placesOfPrograms().value(socket->program())));

    tellWhoTaught(socket);
    for (const Member &member : m_members)
        socket->sendKept(member.introduction);
    m_haveAllLeft = false;
    keep(introduction); // the journal's last word is no farewell any more
    m_members.push_back({socket, introduction, traits.role, {}, {}});
    tellAll(introduction);

    for (const quint64 uid : m_memory.authorized())
        socket->sendKept({Message::Authority, {}, toBytes(AuthorityChange{uid, true})});
    for (const QByteArray &channel : m_memory.channels())
        socket->sendKept({Message::ChannelFilled, channel});
    for (const Message &status : m_memory.statuses())
        socket->sendKept(status);
    if (m_memory.beginning() == 0)
        keep({Message::Ready, {}, {}, 0, 0, 0, Message::now()});
    socket->sendKept({Message::Ready, {}, {}, 0, 0, 0, m_memory.beginning()});
    tellAuthorityEnd(m_members.back());
    emit memberCountChanged(int(m_members.size()));
    return true;
}

// When the class is full, the program that has most places in it gives one up: none keeps all others out.
bool ClassRelay::makeRoom(const MessageSocket *newcomer)
{
    if (m_members.size() < MostMembers)
        return true;
    QHash<pid_t, int> places = placesOfPrograms();
    ++places[newcomer->program()];
    const auto most = std::max_element(places.cbegin(), places.cend());
    if (*most == places.value(newcomer->program()))
        return false;
    const auto last = std::find_if(m_members.rbegin(), m_members.rend(),
        [&most](const Member &member) { return member.socket->program() == most.key(); });
    remove(last->socket);
    return true;
}

QHash<pid_t, int> ClassRelay::placesOfPrograms() const
{
    QHash<pid_t, int> places;
    for (const Member &member : m_members)
        ++places[member.socket->program()];
    return places;
}

void ClassRelay::remove(MessageSocket *socket)
{
    socket->disconnect(this);
    socket->deleteLater();

    const auto member = std::find_if(m_members.begin(), m_members.end(),
        [socket](const Member &member) { return member.socket == socket; });
    if (member == m_members.end()) {
        m_strangers.erase(std::remove(m_strangers.begin(), m_strangers.end(), socket), m_strangers.end());
        return;
    }

    Message farewell = member->introduction;
    farewell.time = member->hasSaidGoodbye ? 0 : Message::now();
    m_memory.keep(farewell);
    farewell.kind = Message::Left;
    m_members.erase(member);
    m_live.remove(socket);
    tellAll(farewell);
    emit memberCountChanged(int(m_members.size()));
}

bool ClassRelay::Member::isTeacherLike() const
{
    return ClassTeachers::isRole(role);
}

bool ClassRelay::Member::leadsGroup() const
{
    MemberTraits traits{};
    return fromBytes(introduction.data, traits) && traits.isGroupLeader;
}

bool ClassRelay::Member::hasMissed(News::Kind kind, const QByteArray &channel) const
{
    return std::any_of(unseen.begin(), unseen.end(),
        [&](const News &news) { return news.kind == kind && news.channel == channel; });
}

// As another member has done, of which this one has not heard yet. What this member draws from then on
// counts.
bool ClassRelay::Member::clearsAtOnce(const QByteArray &channel)
{
    for (News &news : unseen) {
        if (news.kind == News::StrokesCleared && news.channel == channel)
            news.kind = News::ClearedAtOnce;
    }
    return hasMissed(News::ClearedAtOnce, channel);
}

bool ClassRelay::Member::hasMissed(News::Kind kind, const ClassMemory::Subject &window) const
{
    return std::any_of(unseen.begin(), unseen.end(),
        [&](const News &news) { return news.kind == kind && news.window == window; });
}

// Whether a window is minimised is over with the window too. On an extended screen none is.
bool ClassRelay::Member::hasMissedClosing(const ClassMemory::Subject &subject) const
{
    const bool isExtension = subject.first == MOLE::StatusName::Extension;
    return hasMissed(
        News::WindowClosed, {isExtension ? MOLE::StatusName::Window : subject.first, subject.second});
}

// --- Messages

// False: no member says this.
bool ClassRelay::handle(Member &sender, Message message)
{
    const bool isLate = message.flags & Message::Late;
    const bool sendBack = message.flags & Message::SendBack || (isLate && message.isConfirmed());
    const bool startOver = message.flags & Message::StartOver;
    message.flags &= Message::Complete;
    message.uid = sender.uid();
    message.clientId = sender.introduction.clientId;
    const qint64 now = Message::now();
    const qint64 sent = message.time == 0 ? now : message.time;
    message.time = isLate || message.kind == Message::Status ? sent : now;

    const ClassMemory::Subject subject = ClassMemory::subjectOf(message);
    if (message.kind == Message::Status)
        leaveContentToLeader(sender, message, subject);
    const Confirmation::Answer answer = answerTo(sender, message, subject, isLate);
    if (message.isConfirmed())
        confirm(sender, message, subject, answer);
    if (answer == Confirmation::NoRight || answer == Confirmation::NoWindow) {
        giveBack(sender, message);
        return message.kind != Message::Authority;
    }
    if (isLate)
        endOtherLines(sender);
    const auto said = message.changes;
    if (isLate && !m_memory.bringUpToDate(message, subject)) {
        giveBack(sender, message);
        return true;
    }
    switch (message.kind) {
    case Message::Status:
        if (isLate || MOLE::WindowHead(message.data).has(WindowRules::HoldsWriting))
            takeStatus(sender, message, subject, sendBack, said);
        else
            takeTurn(sender, message, subject, sendBack);
        return true;
    case Message::AntMove:
        if (ClassMemory::isTextStep(message) && hasRoomFor(sender, message, subject))
            keep(message);
        passOn(message, sender, sendBack);
        return true;
    case Message::Stroke:
        takeStroke(sender, message, sent, sendBack);
        return true;
    case Message::ClearStrokes:
        if (message.data.size() > LongestFirstStroke)
            return false;
        clearStrokes(sender, message, sent);
        return true;
    case Message::Seen:
        if (sender.unseen.empty())
            return false;
        sender.unseen.pop_front();
        return true;
    case Message::OpenChannel:
        if (!openChannel(sender, message.name, startOver))
            return false;
        if (sendBack) // behind all that was there
            sender.socket->sendKept(message);
        return true;
    case Message::CloseChannel:
        sender.channels.remove(message.name);
        return true;
    case Message::Authority:
        return changeAuthority(message);
    case Message::Left:
        sender.hasSaidGoodbye = true;
        if (m_members.size() == 1)
            endInOrder();
        return false;
    case Message::OfferStream:
    case Message::EndStream:
    case Message::WatchStream:
    case Message::LeaveStream:
    case Message::Picture:
    case Message::Sound:
        return m_live.handle(sender.socket, message);
    default:
        return false;
    }
}

void ClassRelay::confirm(const Member &sender, const Message &message, const ClassMemory::Subject &subject,
    Confirmation::Answer answer)
{
    const bool opensWindow = message.kind == Message::Status && answer == Confirmation::Taken
        && !sender.hasMissedClosing(subject) && hasRoomFor(sender, message, subject);
    const int number = opensWindow ? m_memory.numberOf(message, subject) : 0;
    Message confirmed{Message::Confirmed, {}, toBytes(Confirmation{answer, quint8(number)})};
    confirmed.serial = message.serial;
    sender.socket->send(confirmed);
}

// A member who is back says once more what has not come by the lost line.
void ClassRelay::endOtherLines(const Member &member)
{
    for (const Member &other : m_members) {
        const bool isSame
            = other.uid() == member.uid() && other.introduction.clientId == member.introduction.clientId;
        if (isSame && &other != &member)
            other.socket->close();
    }
}

// What was refused shows at the sender already.
void ClassRelay::giveBack(Member &sender, const Message &refused)
{
    const QByteArray &name = refused.name;
    sender.isClearingRefused |= refused.kind == Message::ClearStrokes;
    if (refused.kind == Message::Status)
        sender.socket->send(m_memory.status(name));
    if (refused.kind == Message::ClearStrokes && !m_memory.strokes(name).empty())
        sender.socket->send({Message::ChannelFilled, name});

    const bool lacksStrokes = refused.kind == Message::ClearStrokes
        || (refused.kind == Message::Stroke && !sender.hasMissed(News::ChannelStartsOver, name));
    if (lacksStrokes && sender.channels.contains(name))
        openChannel(sender, name, true);
}

// The sender's line may have stood still, and others have turned the page or moved the window since: that
// stays. Until the sender has heard of it, all that comes from there was meant for the old page or place.
void ClassRelay::takeTurn(Member &sender, Message turn, const ClassMemory::Subject &subject, bool sendBack)
{
    if (sender.hasMissed(News::WindowWentOn, subject)) {
        giveBack(sender, turn);
        return;
    }
    const auto said = turn.changes;
    const bool counts = turn.age() <= LongestWayToWindowMs || m_memory.bringUpToDate(turn, subject);
    if (counts)
        takeStatus(sender, turn, subject, sendBack, said);
    if (!counts || turn.changes != said)
        tell(sender, m_memory.status(turn.name), {News::WindowWentOn, subject});
}

// said: what its sender has changed. Where others have changed the same since, theirs counts, and the sender
// takes it: also when both have opened the same window while a line was gone.
void ClassRelay::takeStatus(Member &sender, const Message &status, const ClassMemory::Subject &subject,
    bool sendBack, std::optional<StatusChanges::Fields> said)
{
    const bool isClosing = status.data.isEmpty();
    if (sender.hasMissedClosing(subject) || (!isClosing && !hasRoomFor(sender, status, subject))) {
        giveBack(sender, status);
        return;
    }

    const bool mayBeMinimised = subject.first == MOLE::StatusName::Window
        && m_memory.find({MOLE::StatusName::Extension, subject.second});
    keep(status, subject);
    if (!isClosing || subject.first == MOLE::StatusName::Extension) {
        Message placed = status;
        m_memory.putInPlace(placed, subject);
        passOn(placed, sender, false);
        placed.changes = said;
        if (sendBack)
            sender.socket->send(placed);
        return;
    }
    for (Member &member : m_members) {
        if (&member != &sender)
            tell(member, status, {News::WindowClosed, subject});
        else if (sendBack)
            member.socket->send(status);
        // Else a member who closes the window before hearing of it would take the next window of that name
        // for minimised.
        if (mayBeMinimised)
            member.socket->send({Message::Status, MOLE::extensionName(subject.second).toUtf8()});
    }
}

void ClassRelay::takeStroke(Member &sender, const Message &stroke, qint64 sent, bool sendBack)
{
    if (sender.isClearingRefused && stroke.name == MOLE::ClearedDrawings.toUtf8())
        return; // it isn't so

    // Then this one goes from the sender's own board too. On a line that stands still its sender draws on for
    // long: what is newer than the clearing comes back there, if the board doesn't begin otherwise since.
    const bool hasMissedClearing = sender.hasMissed(News::StrokesCleared, stroke.name);
    const Message clearing = m_memory.clearingOf(stroke.name);
    if (hasMissedClearing
        && (sent <= clearing.time || Message::now() - clearing.time <= LongestWayToBoardMs
            || !clearing.data.isEmpty()))
        return;

    if (!hasRoomFor(sender, stroke, {})) {
        if (sender.nextFullBoard.hasExpired()) { // not for each piece of a line
            sender.nextFullBoard.setRemainingTime(BetweenFullBoardsMs);
            giveBack(sender, stroke);
        }
        return;
    }
    const bool isFirst = m_memory.strokes(stroke.name).empty();
    keep(stroke);
    if (isFirst)
        tellAll({Message::ChannelFilled, stroke.name});
    passOn(stroke, sender,
        sendBack || hasMissedClearing || sender.hasMissed(News::ChannelStartsOver, stroke.name));
}

void ClassRelay::clearStrokes(Member &sender, const Message &message, qint64 sent)
{
    // What the sender saw is gone, or the line stood still, and others have drawn anew.
    Message said = message;
    said.time = sent;
    const bool isOutdated = said.age() > LongestWayToBoardMs && !m_memory.bringUpToDate(said, {});
    // Where it begins otherwise since, what he draws from here on doesn't belong there either.
    const bool hasMissedOther = m_memory.clearingOf(message.name).data.isEmpty()
        ? sender.clearsAtOnce(message.name)
        : sender.hasMissed(News::StrokesCleared, message.name);
    const bool isTooMuch = m_memory.strokes(message.name).empty() && !hasRoomFor(sender, message, {});
    if (hasMissedOther || isOutdated || isTooMuch) {
        giveBack(sender, message);
        return;
    }
    sender.isClearingRefused = false;
    keep(message);
    for (Member &member : m_members) {
        if (&member != &sender)
            tell(member, message, {News::StrokesCleared, {}, message.name});
    }
    if (!message.data.isEmpty())
        tellAll({Message::ChannelFilled, message.name});
}

bool ClassRelay::changeAuthority(const Message &message)
{
    AuthorityChange change;
    if (!fromBytes(message.data, change))
        return false;

    keep(message);
    m_lastWords.remove(change.uid);
    for (Member &member : m_members) {
        if (member.uid() == change.uid && !change.authorized)
            tell(member, message, {News::AuthorityTaken, {}, {}, QDeadlineTimer(LastWordsMs)});
        else
            member.socket->send(message);
    }
    return true;
}

// What they have written is still theirs, and whose line broke may be back.
void ClassRelay::tellWhoTaught(MessageSocket *newcomer) const
{
    for (Message teacher : m_memory.teachers().lastWords()) {
        teacher.kind = Message::Left;
        newcomer->sendKept(teacher);
    }
}

// A newcomer's authority may have been taken while the line was gone. What this member did before still
// counts for a while, which isn't longer for coming back again.
void ClassRelay::tellAuthorityEnd(Member &newcomer)
{
    const quint64 uid = newcomer.uid();
    if (m_memory.authorityEnd(uid) == 0)
        return;
    if (!m_lastWords.contains(uid))
        m_lastWords.insert(uid, QDeadlineTimer(LastWordsMs));
    tell(newcomer, {Message::Authority, {}, toBytes(AuthorityChange{uid, false})},
        {News::AuthorityTaken, {}, {}, m_lastWords.value(uid)});
}

bool ClassRelay::openChannel(Member &member, const QByteArray &name, bool startOver)
{
    member.channels.insert(name);
    if (startOver)
        tell(member, {Message::ClearStrokes, name, {}, Message::StartOver},
            {News::ChannelStartsOver, {}, name});
    for (const Message &stroke : m_memory.strokes(name))
        member.socket->sendKept(stroke);
    return member.channels.size() <= MostChannels;
}

// --- Rights

// The one rule for all that a member says, of whatever kind.
Confirmation::Answer ClassRelay::answerTo(
    const Member &member, const Message &message, const ClassMemory::Subject &subject, bool isLate) const
{
    if (!changesTheClass(message.kind))
        return Confirmation::Taken;
    if (message.kind == Message::Authority)
        return member.isTeacherLike() ? Confirmation::Taken : Confirmation::NoRight;
    // Who saves a board may have lost authority since he had it.
    const auto tellsOfSaving = [&message] {
        return message.kind == Message::Stroke && message.name == MOLE::SavedBoards.toUtf8();
    };
    if (!mayOperate(member, message, isLate) && !tellsOfSaving())
        return Confirmation::NoRight;
    if (message.kind == Message::Status && !fitsToClass(member, message, subject))
        return Confirmation::NoWindow;
    const bool isFull = message.kind == Message::Stroke && !hasRoomFor(member, message, subject);
    return isFull ? Confirmation::NoRoom : Confirmation::Taken;
}

bool ClassRelay::mayOperate(const Member &member, const Message &message, bool isLate) const
{
    const auto lingers
        = [](const News &news) { return news.kind == News::AuthorityTaken && !news.deadline.hasExpired(); };
    if (member.isTeacherLike() || m_memory.authorized().count(member.uid()) > 0)
        return true;
    const bool isFromMeanwhile
        = isLate && message.time >= m_memory.authorityEnd(member.uid()) && message.time < member.since;
    return !isFromMeanwhile && std::any_of(member.unseen.begin(), member.unseen.end(), lingers);
}

// A window's page runs at its opener: a new window names its sender as that, and nobody gives it to somebody
// else. A window also stays of its kind, else those who come later would see another one. What makes no
// window is not passed on: nobody would have it, and the next one of that name counted as known.
bool ClassRelay::fitsToClass(
    const Member &member, const Message &status, const ClassMemory::Subject &subject) const
{
    if (subject.first == MOLE::StatusName::ExtendedWindow && !mayLeadExtendedScreen(member))
        return false; // the others only follow there
    if (!ClassMemory::isWindow(subject))
        return status.data.size() <= LongestOfNoWindow;
    if (status.data.isEmpty())
        return mayClose(member, subject);

    const MOLE::WindowHead now(status.data);
    if (now.size == 0
        || (!now.has(WindowRules::HoldsWriting)
            && status.data.size() > MOLE::WindowHead::LongestWithoutWriting))
        return false;
    const Message *known = m_memory.find(subject);
    const MOLE::WindowHead before(known ? known->data : QByteArray());
    const bool beginsPractice = now.isPractice(status.data) && !(known && before.isPractice(known->data));
    if (beginsPractice && !member.isTeacherLike())
        return false; // a student would choose the member whose page all see, and work in it
    if (!known)
        return (now.opener == member.uid() || now.opener == 0)
            && subject.second.toUtf8() == QByteArray(now.fileId.data(), int(now.fileId.size()));
    return now.type == before.type && mayNameOpener(member, now, before);
}

// Of several assistants the members choose one.
bool ClassRelay::mayLeadExtendedScreen(const Member &member) const
{
    const auto isTeacher = [](const Member &other) { return other.role == ClassroomSession::Teacher; };
    return isTeacher(member)
        || (member.isTeacherLike() && std::none_of(m_members.begin(), m_members.end(), isTeacher));
}

// The member so named shows a page to all. A student who explains may give that back to a teacher, but sends
// nobody to an address.
bool ClassRelay::mayNameOpener(
    const Member &member, const MOLE::WindowHead &now, const MOLE::WindowHead &before) const
{
    if (now.opener == member.uid() || now.opener == before.opener)
        return true;
    if (now.isPracticeBrowser()) // a stand-in gives the practice back
        return member.isTeacherLike() && isTeacherLike(now.opener);
    return now.has(WindowRules::NamesAnother)
        && (member.isTeacherLike() || (!now.has(WindowRules::BringsAddress) && isTeacherLike(now.opener)));
}

// The rule of SharingWidget::mayPutAway(), for a member who doesn't ask his window.
bool ClassRelay::mayClose(const Member &member, const ClassMemory::Subject &subject) const
{
    const Message *known = m_memory.find(subject);
    const MOLE::WindowHead window(known ? known->data : QByteArray());
    if (!window.has(WindowRules::ClosesWithLeader) || member.isTeacherLike() || member.leadsGroup()
        || m_memory.ownerOf(subject) == member.uid())
        return true;
    const bool isTaught = m_memory.teachers().isOneAwaited()
        || std::any_of(m_members.begin(), m_members.end(), std::mem_fn(&Member::isTeacherLike));
    if (isTaught && (window.has(WindowRules::NamesAnother) || m_memory.teachers().contains(window.opener)))
        return false;
    const auto leads = [&](const Member &other) {
        return other.uid() == window.opener && other.uid() != member.uid()
            && (other.isTeacherLike() || m_memory.authorized().count(other.uid()) > 0);
    };
    return std::none_of(m_members.begin(), m_members.end(), leads);
}

// Others only move such a window, and may not have heard yet what it shows.
void ClassRelay::leaveContentToLeader(
    const Member &member, Message &status, const ClassMemory::Subject &subject) const
{
    const Message *known = status.data.isEmpty() ? nullptr : m_memory.find(subject);
    const MOLE::WindowHead before(known ? known->data : QByteArray());
    if (!before.has(WindowRules::IsLed) || member.isTeacherLike() || before.opener == member.uid())
        return;
    status.data
        = status.data.left(MOLE::WindowHead::ContentBegin) + known->data.mid(MOLE::WindowHead::ContentBegin);
    status.changes = status.changes.value_or(StatusChanges::Everything) & ~StatusChanges::Content;
}

bool ClassRelay::isTeacherLike(quint64 uid) const
{
    return std::any_of(m_members.begin(), m_members.end(),
        [uid](const Member &member) { return member.uid() == uid && member.isTeacherLike(); });
}

bool ClassRelay::hasRoomFor(
    const Member &member, const Message &message, const ClassMemory::Subject &subject) const
{
    return m_memory.hasRoomFor(message, subject)
        && (member.isTeacherLike() || !m_memory.isTooMuchOfOne(message, subject));
}

// --- Sending

// To all others, and with sendBack to the sender. Strokes reach only those who opened their channel.
void ClassRelay::passOn(const Message &message, const Member &sender, bool sendBack)
{
    for (const Member &member : m_members) {
        const bool isWanted = message.kind != Message::Stroke || member.channels.contains(message.name);
        if (isWanted && (sendBack || &member != &sender))
            member.socket->send(message);
    }
}

void ClassRelay::tellAll(const Message &message)
{
    for (const Member &member : m_members)
        member.socket->send(message);
}

void ClassRelay::tell(Member &member, Message message, const News &news)
{
    message.flags |= Message::AnswerWhenSeen;
    member.unseen.push_back(news);
    member.socket->send(message);
    if (member.unseen.size() > MostUnseen)
        member.socket->close();
}

// --- Memory

void ClassRelay::keepMemoryIn(const QString &path)
{
    for (const Message &message : ClassJournal(path).inherited()) {
        m_memory.keep(message);
        m_haveAllLeft = message.kind == Message::Left;
    }
    m_journal = std::make_unique<JournalWriter>(path);
    m_journal->replace(messagesForNextRelay());

    connect(&m_heartbeat, &QTimer::timeout, this, [this] {
        if (m_journal->isWritten())
            m_journal->touch();
        else
            m_journal->replace(messagesForNextRelay());
    });
    m_heartbeat.start(ClassJournal::HeartbeatMs);
}

void ClassRelay::endInOrder()
{
    m_haveAllLeft = true;
    keep({Message::Left});
    writeJournal();
}

void ClassRelay::forgetWhatWasLeft()
{
    if (!m_haveAllLeft)
        return;
    m_memory = {};
    m_lastWords.clear();
    if (m_journal)
        m_journal->replace(messagesForNextRelay());
}

std::vector<Message> ClassRelay::messagesForNextRelay() const
{
    std::vector<Message> messages = m_memory.messages();
    messages.erase(std::remove_if(messages.begin(), messages.end(), holdsPassword), messages.end());
    if (m_haveAllLeft)
        messages.push_back({Message::Left});
    return messages;
}

void ClassRelay::keep(const Message &message, const ClassMemory::Subject &subject)
{
    m_memory.keep(message, subject);
    if (m_journal && !holdsPassword(message))
        m_unwritten.push_back(message);
}

// After the message is on its way: one that this relay can't bear isn't kept for the next.
void ClassRelay::writeJournal()
{
    if (m_unwritten.empty())
        return;
    if (m_journal->isLongerThan(SmallJournal + 2 * m_memory.size()))
        m_journal->replace(messagesForNextRelay());
    else
        m_journal->append(m_unwritten);
    m_unwritten.clear();
}
