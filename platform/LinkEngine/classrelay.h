#pragma once

#include "classmemory.h"
#include "liverelay.h"
#include "messagesocket.h"

#include <mole/windowhead.h>

#include <QDeadlineTimer>
#include <QSet>
#include <QTimer>

#include <deque>
#include <memory>
#include <vector>

class JournalWriter;

// The middle of a class: passes the messages of each member on to the others, in order, and tells newcomers
// what they missed.
//
// Only teachers and assistants give authority. Members without it change nothing of the class, and those with
// it only what a client lets them: see answerTo(). Else the sender gets back what the class has.
class ClassRelay final : public QObject
{
    Q_OBJECT

public:
    explicit ClassRelay(QObject *parent = nullptr);
    ~ClassRelay() override;

    // Goes on from what the relay before had written there.
    void keepMemoryIn(const QString &path);
    // To the next relay the class counts as left by all, whatever they said: their computer is being switched
    // off.
    void endInOrder();
    // Nobody comes back any more to a class that all have left.
    void forgetWhatWasLeft();

    // Takes over a connected socket. It is closed when nothing comes, or what is no message.
    void addConnection(int descriptor);

signals:
    void memberCountChanged(int count);

private:
    // A change that a member may not have heard of yet. Until then, what this member sends was meant for the
    // time before.
    struct News
    {
        enum Kind {
            WindowClosed,
            WindowWentOn,
            StrokesCleared,
            ClearedAtOnce,
            ChannelStartsOver,
            AuthorityTaken
        };
        Kind kind;
        ClassMemory::Subject window = {};
        QByteArray channel = {};
        QDeadlineTimer deadline = {};
    };

    struct Member
    {
        MessageSocket *socket;
        Message introduction;
        quint8 role; // ClassroomSession::Role
        QSet<QByteArray> channels;
        std::deque<News> unseen; // the oldest first
        qint64 since = Message::now();
        QDeadlineTimer nextFullBoard = {}; // for a member who draws on one
        bool hasSaidGoodbye = false;
        bool isClearingRefused = false; // the last one

        quint64 uid() const { return introduction.uid; }
        bool isTeacherLike() const;
        bool leadsGroup() const;
        bool hasMissed(News::Kind kind, const QByteArray &channel) const;
        bool hasMissed(News::Kind kind, const ClassMemory::Subject &window) const;
        bool clearsAtOnce(const QByteArray &channel);
        bool hasMissedClosing(const ClassMemory::Subject &subject) const;
    };

    void forgetStranger(MessageSocket *socket);
    void receive(MessageSocket *socket, const Message &message);
    bool admit(MessageSocket *socket, const Message &introduction);
    bool makeRoom(const MessageSocket *newcomer);
    QHash<pid_t, int> placesOfPrograms() const;
    void remove(MessageSocket *socket);
    bool handle(Member &sender, Message message);

    static_assert(ClassMemory::MostWindows <= UCHAR_MAX, "a Confirmation holds their number");
    void confirm(const Member &sender, const Message &message, const ClassMemory::Subject &subject,
        Confirmation::Answer answer);
    void endOtherLines(const Member &member);
    void giveBack(Member &sender, const Message &refused);
    void takeStatus(Member &sender, const Message &status, const ClassMemory::Subject &subject, bool sendBack,
        std::optional<StatusChanges::Fields> said);
    void takeTurn(Member &sender, Message turn, const ClassMemory::Subject &subject, bool sendBack);
    void takeStroke(Member &sender, const Message &stroke, qint64 sent, bool sendBack);
    void clearStrokes(Member &sender, const Message &message, qint64 sent);
    bool changeAuthority(const Message &message);
    void tellWhoTaught(MessageSocket *newcomer) const;
    void tellAuthorityEnd(Member &newcomer);
    bool openChannel(Member &member, const QByteArray &name, bool startOver);

    Confirmation::Answer answerTo(
        const Member &member, const Message &message, const ClassMemory::Subject &subject, bool isLate) const;
    bool mayOperate(const Member &member, const Message &message, bool isLate) const;
    bool fitsToClass(const Member &member, const Message &status, const ClassMemory::Subject &subject) const;
    bool mayLeadExtendedScreen(const Member &member) const;
    bool mayNameOpener(
        const Member &member, const MOLE::WindowHead &now, const MOLE::WindowHead &before) const;
    bool mayClose(const Member &member, const ClassMemory::Subject &subject) const;
    void leaveContentToLeader(
        const Member &member, Message &status, const ClassMemory::Subject &subject) const;
    bool isTeacherLike(quint64 uid) const;
    bool hasRoomFor(const Member &member, const Message &message, const ClassMemory::Subject &subject) const;

    void passOn(const Message &message, const Member &sender, bool sendBack);
    void tellAll(const Message &message);
    static void tell(Member &member, Message message, const News &news);

    void keep(const Message &message) { keep(message, ClassMemory::subjectOf(message)); }
    void keep(const Message &message, const ClassMemory::Subject &subject);
    void writeJournal();
    std::vector<Message> messagesForNextRelay() const;

    std::deque<MessageSocket *> m_strangers; // connections of which no introduction has come yet
    std::vector<Member> m_members; // in the order in which they came
    ClassMemory m_memory;
    QHash<quint64, QDeadlineTimer> m_lastWords; // of users who came back without the authority they had
    LiveRelay m_live;

    std::unique_ptr<JournalWriter> m_journal; // null: the memory ends with this object
    bool m_haveAllLeft = false;
    std::vector<Message> m_unwritten;
    QTimer m_heartbeat;
};
