#pragma once

#include "classroomsession.h"
#include "commandclassroomstate.h"
#include "commandgroup.h"
#include "commandusersettings.h"

#include <mole/mole.h>

#include <QMap>
#include <QObject>
#include <QPointer>
#include <QVariant>

#include <memory>
#include <set>
#include <string>

class ClassMembers;
class ClassroomLink;
class LiveHub;
struct Message;

namespace MessageProcessor {

struct UserInfo
{
    quint64 uid;
    uchar identity; // a ClassroomSession::Role
    bool isOnline;

    bool operator<(const UserInfo &other) const { return uid < other.uid; }
};

} // namespace MessageProcessor

// The class that the user is in: its members and the messages between them. Members are processes; all calls
// and signals belong to the GUI thread.
//
// Wherever a member is asked about, uid 0 is the local one.
class Model final : public QObject
{
    Q_OBJECT

public:
    // Null outside a class. One object serves a class from join() to leave(), also across a lost connection.
    static QPointer<Model> getInstance();

    // Leaves the class before, if any. What the new one already shows arrives from the event loop, so connect
    // to the signals right after this call.
    static void join(const ClassroomSession &session);
    static void leave();

    ~Model() override;

    // --- Ids

    static quint64 getLocalUserId(); // the user who is signed in, also outside a class
    static uchar getLocalGroupId(); // the last one, outside a class
    uchar getClientID() const;
    uchar getGroupId(quint64 uid) const; // 0: in no group
    uchar getCurrentMicDeviceClientID(quint64 uid) const; // the lowest; see OtherDeviceHardwareMgrImplement
    quint32 getClientType(quint64 uid) const; // of that one, a ClassroomSession::ClientType
    quint8 getClientOSFlag(quint64 uid) const { return quint8(getClientType(uid) >> 24); }
    quint64 getClassroomId() const;
    quint64 getCourseId() const;
    quint64 getSchoolId() const;

    // --- Members

    bool isTeacher(quint64 uid = 0) const;
    bool isTeacherAssistant(quint64 uid) const;
    bool isTeacherLike(quint64 uid) const; // teacher or assistant
    bool isStudent(quint64 uid) const;
    bool isAuditorLike(quint64 uid) const;
    bool isGroupLeader(quint64 uid) const;
    bool isGroupLeaderInRoom() const;
    bool isAssistantInPreLesson() const;
    bool isLogIn() const; // no anonymous guest

    std::set<MessageProcessor::UserInfo> getAllUsers() const;
    std::set<quint64> getOnlinePersons() const;
    bool isOnline(quint64 uid) const;
    bool isOnline(quint64 uid, uchar clientId) const;
    QVector<uchar> getOtherClientID(quint64 uid) const; // without this one
    QString getUserName(quint64 uid) const;
    QString getMobilePhoneFromIM(quint64 uid) const; // empty when unknown, as that of others
    int getIdentity(quint64 uid) const; // ClassroomSession::Role; 0 for a stranger

    // --- Who leads. Here 0 is nobody, and the local member has a call without a number.

    // Teachers and assistants, also those who have left the class.
    bool teaches() const;
    bool teaches(quint64 uid) const;
    bool mayOperate(quint64 uid) const;
    // One who teaches is here, or may be back: the line broke less than two minutes ago. What all work in
    // isn't put away by others then.
    bool isTaught() const;
    enum Presence {
        Here,
        Gone,
        Unknown // the local member's line is broken, and all others seem to have left
    };
    Presence presence(quint64 uid) const;
    Presence presence(quint64 uid, uchar clientId) const;
    // Of those who teach the last one here, or the last of all: who leaves now keeps what nobody has saved.
    bool isLastToKeep() const;

    // Of all members who may operate windows one is the first, by role, then by arrival; of several clients
    // of that member, the one with the lowest id. It sends what has to be sent once for the whole class.
    bool isClientNew() const; // the client takes part in this choice
    bool isFirstAuthorized(bool) const;
    bool isClientIdMinimum() const;

    // --- Kind of class

    bool isLocalClassroom() const;
    bool isUpToDate() const { return m_isLive; } // false while the class still tells what it had kept
    // In ms since its first member came, for all members the same. 0 until this one is up to date.
    qint64 classAge() const;
    bool isTabletClass() const;
    CommandClassroomState *getCommandClassroomState();
    const CommandGroup *getCommandGroup() const { return &m_group; }
    std::shared_ptr<CommandUserSettings> getCommandUserSettings() const;
    const ClassroomConfig *getOrganization() const;
    bool getCommonTrackParams(
        QMap<QString, QVariant> &params) const; // adds "course_id", "lesson_id" and others

    // --- Messages to the others. 0: on its way, -1: not sent.

    // A window status. Empty data: the window has closed; else the class keeps it for members who come later.
    // With isLocalDeliver it comes back to the sender as well. The sender's id is that of the connection, uid
    // changes nothing.
    int requestMolePalette(
        const QString &name, const QByteArray &data, quint64 uid, bool isLocalDeliver, ushort, bool);
    int requestMolePalette(const std::string &name, unsigned int length, char *data, bool, bool, ushort);
    // The same, and the others hear what this member has changed: two may change a window at the same moment.
    int sendChangedStatus(const QString &name, const QByteArray &data, quint64 uid,
        StatusChanges::Fields changes, bool isLocalDeliver = false);
    // How many statuses of this member the relay has still to confirm.
    int countOnTheirWay(const QString &statusName) const;
    // What was written in this text some seconds ago: the line stands still, and the class may lack it.
    bool waitsLongForSteps(const QString &fileId) const;
    int requestAntMove(const QString &name, const QByteArray &data); // for the client
    int sendAntMove(const QString &name, const QByteArray &data, bool isLocalDeliver);

    // --- Board channels. A channel's records reach whoever has registered it.

    // All records since the last clearing follow, in order. Once more, and the channel starts over.
    int regFootpath(const QString &name);
    int unRegFootpath(const QString &name);
    // What is drawn travels in pieces, but members who come later need only the whole. With a keySize the
    // record takes the place of all that this member has sent there and that begin with the same bytes, so
    // many of them.
    void sendFootpath(
        const QString &name, const QByteArray &record, bool isLocalDeliver = false, int keySize = 0);
    // first: the record with which they begin anew. It only comes if the clearing counts.
    void clearFootpath(const QStringList &names, const QByteArray &first = {});
    void tellCleared(const QString &name); // the teachers, of what this member has cleared the drawings on

    LiveHub *liveHub() const { return m_liveHub.get(); } // live pictures and sound, see livestream.h

    void setWebWidgetOpened(bool) { } // a page that the class sees: this engine needs nothing for it

    // --- Showing something on the class's own board

    void showImage(const QString &url);
    void showEdb(const QString &fileId, const QString &url, const QString &fileName, bool editable);

signals:
    // Empty data: the window has closed. The names are split already: fileId is the window's.
    void pptSharingInform(
        QByteArray data, qulonglong sourceUid, QString fileId, MOLE::MoleType type, uchar clientID);
    // Right before that, for a window status: what else the engine knows of it.
    void statusFactsInform(MOLE::StatusFacts facts);
    // realTime: sent just now; false when the class had kept it.
    void pptExpansionSharingInform(QByteArray data, uchar screenIndex, qulonglong sourceUid, QString fileId,
        MOLE::MoleType type, bool realTime, uchar clientID);
    void pptSharingExtensionInform(
        QByteArray data, qulonglong sourceUid, QString fileId, MOLE::MoleType type);
    // This member and another one have changed the window at the same moment, and all get this one's status
    // last: what it has not changed is to be taken from there.
    void statusOvertaken(QByteArray data, qulonglong sourceUid, QString fileId, MOLE::StatusFacts facts);

    // Of registered channels, but those named after a shared window: their records are a pptSharingInform.
    void footpathInform(QString name, QByteArray record, quint64 uid, uchar clientId);
    // With uid 0 when a channel starts over, as after a lost connection: what the class has of it follows.
    void footpathCleared(QString name, quint64 uid);
    void footpathTold(QString name); // all that the class had when the channel was registered

    // The connection to the class is lost, or back with all that the class has kept. It comes back by itself.
    void connectionChanged(bool isConnected);
    void onlineStateChanged(quint64 uid);
    void quitClassroomForSalve(quint64 uid, uchar clientId); // one of the user's clients has left
    void signalShowLMSWhenHide(); // the client asks for the study activity window
    void imageShowRequested(const QString &url);
    void edbShowRequested(const QString &fileId, const QString &url, const QString &fileName, bool editable);

private:
    friend class CommandUserSettings;
    explicit Model(const ClassroomSession &session);

    void receive(const Message &message);
    void receiveMember(const Message &message);
    MOLE::StatusFacts factsOf(const Message &status) const;
    void receiveStatus(const Message &message);
    void receiveAntMove(const Message &message);
    void receiveStroke(const Message &message);
    void receiveClearing(const Message &message);
    void loseClass();

    const ClassroomSession m_session;
    CommandClassroomState m_classroomState;
    const CommandGroup m_group;
    const std::unique_ptr<ClassMembers> m_members;
    const std::shared_ptr<CommandUserSettings> m_userSettings;
    const std::unique_ptr<ClassroomLink> m_link;
    const std::unique_ptr<LiveHub> m_liveHub;
    bool m_isLive = false; // the class has sent all that it had kept
    qint64 m_beginning = 0; // of the class, as Message::now() tells the time
    bool m_isLost = false; // the connection, after it stood
};
