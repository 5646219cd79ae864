/*
 * Builds the list of members from introductions and farewells, and answers from it who is there
 * and who teaches. The local member is held in m_self from the start and also enters the list with
 * its own introduction, by which isConnected() tells that there is a connection. The teachers are
 * followed separately by m_teachers, which clear() leaves alone.
 */
#include "classmembers.h"

#include <algorithm>

ClassMembers::ClassMembers(const ClassroomSession &session)
    : m_self{session.userId, session.clientId, session.userName,
        {session.role, session.groupId, session.isGroupLeader, 0, session.clientType}}
{ }

void ClassMembers::add(const Message &introduction)
{
    Member member{introduction.uid, introduction.clientId,
        QString::fromUtf8(introduction.name).left(Message::LongestUserName), {}};
    // Someone whose traits can't be read stays out of the list, while m_teachers hears the
    // introduction in either case.
    if (fromBytes(introduction.data, member.traits))
        m_members.push_back(member);
    m_teachers.hear(introduction);
}

bool ClassMembers::remove(const Message &farewell)
{
    m_teachers.hear(farewell);
    const auto member = std::find_if(m_members.begin(), m_members.end(), [&farewell](const Member &member) {
        return member.uid == farewell.uid && member.clientId == farewell.clientId;
    });
    if (member == m_members.end())
        return false;
    m_members.erase(member);
    return true;
}

const ClassMembers::Member *ClassMembers::find(quint64 uid) const
{
    if (uid == 0 || uid == m_self.uid)
        return &m_self;

    const auto member = std::find_if(
        m_members.begin(), m_members.end(), [uid](const Member &member) { return member.uid == uid; });
    // Points into the vector, so it must not be held across add(), remove() or clear().
    return member == m_members.end() ? nullptr : &*member;
}

std::set<quint64> ClassMembers::uids() const
{
    std::set<quint64> uids{m_self.uid};
    for (const Member &member : m_members)
        uids.insert(member.uid);
    return uids;
}

QVector<uchar> ClassMembers::clientsOf(quint64 uid) const
{
    QVector<uchar> clients;
    for (const Member &member : m_members) {
        if (member.uid == uid)
            clients.append(member.clientId);
    }
    return clients;
}

bool ClassMembers::isLowestClient() const
{
    // Compares this user's own clients only. With clients 2 and 5 in the class it is true for 2;
    // without a connection the list is empty and it is true as well.
    return std::none_of(m_members.begin(), m_members.end(), [this](const Member &member) {
        return member.uid == m_self.uid && member.clientId < m_self.clientId;
    });
}

// If the local client is 3 and only this user's client 5 is listed so far, the search starts from
// m_self and still gives 3.
const ClassMembers::Member &ClassMembers::firstClientOf(quint64 uid) const
{
    // After a lost connection the relay tells of this one last: until then it isn't the other's turn.
    const Member *first = uid == m_self.uid ? &m_self : nullptr;
    for (const Member &member : m_members) {
        if (member.uid == uid && (!first || member.clientId < first->clientId))
            first = &member;
    }
    return first ? *first : m_self;
}

bool ClassMembers::isConnected() const
{
    return clientsOf(m_self.uid).contains(m_self.clientId); // the relay tells of this one last
}

bool ClassMembers::teaches(quint64 uid) const
{
    if (uid == 0)
        return false;
    // The local role comes from the session, so it is known before the introduction has arrived.
    return uid == m_self.uid ? ClassTeachers::isRole(m_self.traits.role) : m_teachers.contains(uid);
}

bool ClassMembers::isTaught() const
{
    return teaches(m_self.uid) || m_teachers.isOneAwaited()
        || std::any_of(
            m_members.begin(), m_members.end(), [this](const Member &member) { return teaches(member.uid); });
}

bool ClassMembers::isLastToKeep() const
{
    // For a teacher only those who teach count as staying, for others everyone does. A teacher
    // alone with three pupils is thus the last to keep the class; one of two pupils is not.
    const auto stays = [this](const Member &member) {
        const bool isSelf = member.uid == m_self.uid && member.clientId == m_self.clientId;
        return !isSelf && (teaches(member.uid) || !teaches(m_self.uid));
    };
    return isConnected() && std::none_of(m_members.begin(), m_members.end(), stays);
}
