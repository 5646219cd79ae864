#pragma once

#include "classmemory.h"
#include "messagesocket.h"

#include <QSet>

#include <set>
#include <vector>

// The middle of a class: passes the messages of each member on to the others, in order, and tells newcomers
// what they missed. Who says what is no matter here, but only teachers and assistants give authority.
class ClassRelay final : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    // Takes over a connected socket. Whoever sends what is no message is thrown out.
    void addConnection(int descriptor);

signals:
    void memberCountChanged(int count);

private:
    struct Member
    {
        MessageSocket *socket;
        Message introduction;
        bool isTeacherLike;
        QSet<QByteArray> channels;
        // Channels that he may be drawing on, not knowing yet that his board is about to be emptied.
        std::multiset<QByteArray> clearings;
        std::multiset<QByteArray> restarts;
    };

    void receive(MessageSocket *socket, const Message &message);
    bool admit(MessageSocket *socket, const Message &introduction);
    void remove(MessageSocket *socket);
    bool handle(Member &sender, Message message);
    void openChannel(Member &member, const QByteArray &name, bool startOver);
    void clearChannel(const Member &sender, Message message);
    bool changeAuthority(const Member &sender, const Message &message);
    void passOn(const Message &message, const Member &sender, bool sendBack);
    void tellAll(const Message &message);

    std::vector<Member> m_members; // in the order in which they came
    std::set<quint64> m_authorized;
    ClassMemory m_memory;
};
