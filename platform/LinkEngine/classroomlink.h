#pragma once

#include "classroomsession.h"
#include "message.h"

#include <QObject>
#include <QSet>
#include <QTimer>

#include <deque>
#include <memory>
#include <vector>

class ClassRelay;
class MessageSocket;

// A member's way into the class. Starts the relay when there is none, and comes back by itself when the
// connection is lost.
class ClassroomLink final : public QObject
{
    Q_OBJECT

public:
    explicit ClassroomLink(const ClassroomSession &session);
    ~ClassroomLink() override;

    // The relay's socket, in a folder that only this user may enter.
    static QString addressOf(const QString &room);

    // Waits for the connection when there is none. What the relay hasn't confirmed when it is lost goes out
    // once more, as do the strokes of channels that are still open then. False: too long, or too much waits.
    bool send(Message message);

    // A picture or sound. False: it was dropped, since the class is not there or too slow.
    bool sendLive(const Message &message);
    bool isLiveIdle() const; // all pictures have left

    // Open channels are opened again after a lost connection.
    void openChannel(const QByteArray &name);
    void closeChannel(const QByteArray &name);
    bool isOpen(const QByteArray &channel) const { return m_channels.contains(channel); }

    // The others may still answer to what was before these statuses of this member.
    int countOnTheirWay(const QByteArray &statusName) const;
    // The line stands still: what this member has said under this name may come too late.
    bool waitsLongFor(const QByteArray &name) const;

signals:
    void received(const Message &message);
    // What is sent from now on goes out once the class is back: nothing may clear up after it.
    void lost();
    // Another member's status, and all get one of this member's after it.
    void overtaken(const Message &status);
    void boardCleared(const QByteArray &channel); // by this member; the class has it
    void classHadEnded(); // see ClassNotices
    void lateWorkRefused();
    void boardsAreFull();
    void windowCounted(const QString &fileId, int number);

private:
    void connectToRelay();
    void startRelay() const;
    void tryAgain();
    void receive(const Message &message);
    void becomeMember();
    bool isOvertaken(const Message &message) const;
    int countUnconfirmed(Message::Kind kind, const QByteArray &name) const;
    void wait(const Message &message);
    void forgetOutdated(const Message &status);
    void confirm(const Message &message);
    void answer(const Message &news);
    void sendAnswers();
    void leaveSocket();
    void sendWaiting();
    void write(const Message &message);

    const ClassroomSession m_session;
    const QString m_address;
    std::unique_ptr<ClassRelay> m_ownRelay; // in a class without others
    std::unique_ptr<MessageSocket> m_socket;
    bool m_isMember = false; // the relay has answered
    bool m_isUpToDate = false; // it has told all that the class had kept
    bool m_wasLost = false;
    qint64 m_lostSince = 0; // as Message::now() tells the time; 0 in the class
    int m_tries = 0; // since the relay has confirmed anything
    int m_retryMs;

    std::vector<Message> m_waiting;
    qint64 m_waitingSize = 0;
    QSet<QByteArray> m_channels;
    QSet<QByteArray> m_closedChannels; // while messages waited
    std::deque<Message> m_unconfirmed; // of this member, in their order
    QHash<QByteArray, int> m_unconfirmedClearings; // of these, by channel
    quint16 m_serial = 0;
    int m_unanswered = 0; // news that the relay wants to know seen
    QTimer m_lastWords; // until then the relay takes what this member says without authority
};
