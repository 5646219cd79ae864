#pragma once

#include "classroomsession.h"
#include "classteachers.h"
#include "message.h"

#include <QVector>

#include <set>
#include <vector>

// Who is in the class. A user may be there with several clients.
class ClassMembers final
{
public:
    struct Member
    {
        quint64 uid = 0;
        uchar clientId = 0;
        QString name;
        MemberTraits traits{};
    };

    explicit ClassMembers(const ClassroomSession &session);

    void add(const Message &introduction);
    bool remove(const Message &farewell); // false: that one had gone before this member came
    void clear() { m_members.clear(); }

    // The local member is always known, by 0 too. Null for a stranger.
    const Member *find(quint64 uid) const;
    const std::vector<Member> &inOrder() const { return m_members; } // as they came; empty without connection
    std::set<quint64> uids() const;
    QVector<uchar> clientsOf(quint64 uid) const;
    bool isLowestClient() const;
    const Member &firstClientOf(quint64 uid) const; // his lowest; the local one while nobody is there

    // See Model for these.
    bool isConnected() const;
    bool teaches(quint64 uid) const;
    bool isTaught() const;
    bool isLastToKeep() const;

private:
    const Member m_self;
    std::vector<Member> m_members;
    ClassTeachers m_teachers; // also without connection
};
