#include "classrelay.h"

#include "classroomsession.h"

#include <algorithm>

namespace {

bool removeOne(std::multiset<QByteArray> &names, const QByteArray &name)
{
    const auto found = names.find(name);
    if (found == names.end())
        return false;
    names.erase(found);
    return true;
}

} // namespace

void ClassRelay::addConnection(int descriptor)
{
    auto *socket = new MessageSocket(descriptor, this);
    connect(socket, &MessageSocket::received, this,
        [this, socket](const Message &message) { receive(socket, message); });
    connect(socket, &MessageSocket::closed, this, [this, socket] { remove(socket); });
}

void ClassRelay::receive(MessageSocket *socket, const Message &message)
{
    const auto sender = std::find_if(m_members.begin(), m_members.end(),
        [socket](const Member &member) { return member.socket == socket; });
    const bool makesSense = sender == m_members.end() ? admit(socket, message) : handle(*sender, message);
    if (!makesSense)
        remove(socket);
}

bool ClassRelay::admit(MessageSocket *socket, const Message &introduction)
{
    MemberTraits traits;
    if (introduction.kind != Message::Joined || !fromBytes(introduction.data, traits))
        return false;

    const bool isTeacherLike
        = traits.role == ClassroomSession::Teacher || traits.role == ClassroomSession::Assistant;
    for (const Member &member : m_members)
        socket->sendKept(member.introduction);
    m_members.push_back({socket, introduction, isTeacherLike, {}, {}, {}});
    tellAll(introduction);

    for (const quint64 uid : m_authorized)
        socket->sendKept({Message::Authority, {}, toBytes(AuthorityChange{uid, true})});
    for (const QByteArray &channel : m_memory.channels())
        socket->sendKept({Message::ChannelFilled, channel});
    for (const Message &status : m_memory.statuses())
        socket->sendKept(status);
    socket->sendKept({Message::Ready});
    emit memberCountChanged(int(m_members.size()));
    return true;
}

void ClassRelay::remove(MessageSocket *socket)
{
    socket->disconnect(this);
    socket->deleteLater();

    const auto member = std::find_if(m_members.begin(), m_members.end(),
        [socket](const Member &member) { return member.socket == socket; });
    if (member == m_members.end())
        return;

    Message farewell = member->introduction;
    farewell.kind = Message::Left;
    m_members.erase(member);
    tellAll(farewell);
    emit memberCountChanged(int(m_members.size()));
}

// False: no member says this.
bool ClassRelay::handle(Member &sender, Message message)
{
    const bool sendBack = message.flags & Message::SendBack;
    const bool startOver = message.flags & Message::StartOver;
    message.flags = 0;
    message.uid = sender.introduction.uid;
    message.clientId = sender.introduction.clientId;

    switch (message.kind) {
    case Message::Status:
        m_memory.keepStatus(message);
        sender.socket->send({Message::Status, message.name, {}, Message::Own});
        passOn(message, sender, sendBack);
        return true;
    case Message::AntMove:
        passOn(message, sender, sendBack);
        return true;
    case Message::Stroke:
        if (sender.clearings.count(message.name) > 0)
            return true; // gone from his own board too
        if (m_memory.keepStroke(message))
            tellAll({Message::ChannelFilled, message.name});
        passOn(message, sender, sendBack || sender.restarts.count(message.name) > 0);
        return true;
    case Message::ClearStrokes:
        clearChannel(sender, message);
        return true;
    case Message::ClearingSeen:
        return removeOne(startOver ? sender.restarts : sender.clearings, message.name);
    case Message::OpenChannel:
        openChannel(sender, message.name, startOver);
        return true;
    case Message::CloseChannel:
        sender.channels.remove(message.name);
        return true;
    case Message::Authority:
        return changeAuthority(sender, message);
    default:
        return false;
    }
}

void ClassRelay::openChannel(Member &member, const QByteArray &name, bool startOver)
{
    member.channels.insert(name);
    if (startOver) {
        member.restarts.insert(name);
        member.socket->sendKept({Message::ClearStrokes, name, {}, Message::StartOver});
    }
    for (const Message &stroke : m_memory.strokes(name))
        member.socket->sendKept(stroke);
}

void ClassRelay::clearChannel(const Member &sender, Message message)
{
    m_memory.clearStrokes(message.name);
    for (Member &member : m_members) {
        const bool isOwn = &member == &sender;
        message.flags = isOwn ? Message::Own : 0;
        member.socket->send(message);
        if (!isOwn)
            member.clearings.insert(message.name);
    }
}

bool ClassRelay::changeAuthority(const Member &sender, const Message &message)
{
    AuthorityChange change;
    if (!sender.isTeacherLike || !fromBytes(message.data, change))
        return false;

    if (change.authorized)
        m_authorized.insert(change.uid);
    else
        m_authorized.erase(change.uid);
    tellAll(message);
    return true;
}

// To all others, and to the sender when he wants it back. Strokes reach only those who opened their channel.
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
