/*
 * Keeps the one class that the local user is in and carries everything between it and the client.
 * Questions are answered from the session, the member list and the user settings. What is sent
 * becomes a Message for ClassroomLink; what arrives comes to receive(), is sorted there by kind
 * and mostly ends in a signal. The channel names in MoleDataManagerLi are shared state that
 * sending, receiving and clearing strokes keep up to date. A signal's handler may call leave() and
 * so delete the object, which is why several methods watch themselves through a QPointer.
 */
#include "model.h"

#include "classmembers.h"
#include "classnotices.h"
#include "classroomlink.h"
#include "livehub.h"
#include "moledatamanagerli.h"
#include "otherdevicehardwaremgrimplement.h"

#include <KvoCoreEngine/coreengine.h>
#include <KvoServerProxy/signallistener.h>
#include <mole/molename.h>

#include <QTimer>

namespace {

QPointer<Model> s_model;
uchar s_localGroupId = 0;

quint8 flagsFor(bool isLocalDeliver)
{
    return isLocalDeliver ? Message::SendBack : 0;
}

// Turns the link's bool into the client's codes, where success is 0: callers must compare with 0
// and not test the value as a truth.
int result(bool isSent)
{
    return isSent ? 0 : -1;
}

} // namespace

QPointer<Model> Model::getInstance()
{
    return s_model;
}

void Model::join(const ClassroomSession &session)
{
    // The old object has to go first: its destructor empties the channel list that the new class
    // is about to fill. With no class before, this does nothing.
    leave();
    s_localGroupId = session.groupId;
    s_model = new Model(session);
}

void Model::leave()
{
    Model *const model = s_model;
    // Cleared before the delete, so that whatever runs during the destruction gets null from
    // getInstance() and not an object that is half gone.
    s_model.clear();
    delete model;
}

// The members are built in the order of their declaration, so m_link exists when m_liveHub takes a
// reference to it, and the hub is destroyed before the link. CommandUserSettings gets a pointer to
// a Model that has neither of them yet.
Model::Model(const ClassroomSession &session)
    : m_session(session)
    , m_classroomState(session)
    , m_group(session)
    , m_members(std::make_unique<ClassMembers>(session))
    , m_userSettings(std::make_shared<CommandUserSettings>(this))
    , m_link(std::make_unique<ClassroomLink>(session))
    , m_liveHub(std::make_unique<LiveHub>(*m_link))
{
    connect(m_link.get(), &ClassroomLink::received, this, &Model::receive);
    connect(m_link.get(), &ClassroomLink::lost, this, &Model::loseClass);
    // These notices are queued, so their handlers run from the event loop, after the link has
    // returned from its emit. A handler that leaves the class then doesn't delete the link in the
    // middle of its own signal.
    const auto notices = ClassNotices::instance();
    connect(m_link.get(), &ClassroomLink::classHadEnded, notices, &ClassNotices::classHadEnded,
        Qt::QueuedConnection);
    connect(m_link.get(), &ClassroomLink::lateWorkRefused, notices, &ClassNotices::lateWorkRefused,
        Qt::QueuedConnection);
    connect(m_link.get(), &ClassroomLink::boardsAreFull, notices, &ClassNotices::boardsAreFull,
        Qt::QueuedConnection);
    connect(m_link.get(), &ClassroomLink::windowCounted, notices, &ClassNotices::windowCounted,
        Qt::QueuedConnection);
    // Only window statuses are passed on; the other kinds of name are dropped here.
    connect(m_link.get(), &ClassroomLink::overtaken, this, [this](const Message &status) {
        const MOLE::StatusName name = MOLE::splitStatusName(QString::fromUtf8(status.name));
        if (name.kind == MOLE::StatusName::Window)
            emit statusOvertaken(status.data, status.uid, name.fileId, factsOf(status));
    });
    // Only the list of filled channels changes; footpathCleared isn't emitted from here.
    connect(m_link.get(), &ClassroomLink::boardCleared, this, [](const QByteArray &channel) {
        MoleDataManagerLi::instance()->m_channels.erase(QString::fromUtf8(channel));
    });
}

Model::~Model()
{
    // The manager outlives the class. Without this, getMatchFootPath() would go on listing the
    // boards of a class that has been left.
    MoleDataManagerLi::instance()->m_channels.clear();
}

// --- Ids

quint64 Model::getLocalUserId()
{
    return KvoEngine::CoreEngine::instance()->userId();
}

uchar Model::getLocalGroupId()
{
    return s_localGroupId;
}

uchar Model::getClientID() const
{
    return m_session.clientId;
}

uchar Model::getGroupId(quint64 uid) const
{
    const auto *member = m_members->find(uid);
    return member ? member->traits.groupId : 0;
}

uchar Model::getCurrentMicDeviceClientID(quint64 uid) const
{
    // firstClientOf() is asked with a real id, so 0 is replaced by the local user's.
    // getClientType() does the same, so both speak of the same client.
    return m_members->firstClientOf(uid == 0 ? m_session.userId : uid).clientId;
}

quint32 Model::getClientType(quint64 uid) const
{
    return m_members->firstClientOf(uid == 0 ? m_session.userId : uid).traits.clientType;
}

quint64 Model::getClassroomId() const
{
    return m_session.classroomId;
}

quint64 Model::getCourseId() const
{
    return m_session.courseId;
}

quint64 Model::getSchoolId() const
{
    return m_session.schoolId;
}

// --- Members

bool Model::isTeacher(quint64 uid) const
{
    return getIdentity(uid) == ClassroomSession::Teacher;
}

bool Model::isTeacherAssistant(quint64 uid) const
{
    return getIdentity(uid) == ClassroomSession::Assistant;
}

bool Model::isTeacherLike(quint64 uid) const
{
    return isTeacher(uid) || isTeacherAssistant(uid);
}

bool Model::isStudent(quint64 uid) const
{
    return getIdentity(uid) == ClassroomSession::Student;
}

bool Model::isAuditorLike(quint64 uid) const
{
    return getIdentity(uid) == ClassroomSession::Auditor;
}

bool Model::isGroupLeader(quint64 uid) const
{
    const auto *member = m_members->find(uid);
    return member && member->traits.isGroupLeader;
}

bool Model::isGroupLeaderInRoom() const
{
    return isGroupLeader(0);
}

bool Model::isAssistantInPreLesson() const
{
    return m_session.isPreparing && isTeacherAssistant(0);
}

bool Model::isLogIn() const
{
    return m_session.userId != 0;
}

std::set<MessageProcessor::UserInfo> Model::getAllUsers() const
{
    std::set<MessageProcessor::UserInfo> users;
    // The list holds only members who are present, hence the constant true. A user with several
    // clients appears once, as the set is ordered by uid alone.
    for (const quint64 uid : m_members->uids())
        users.insert({uid, uchar(getIdentity(uid)), true});
    return users;
}

std::set<quint64> Model::getOnlinePersons() const
{
    return m_members->uids();
}

bool Model::isOnline(quint64 uid) const
{
    return m_members->find(uid) != nullptr;
}

bool Model::isOnline(quint64 uid, uchar clientId) const
{
    return m_members->clientsOf(uid).contains(clientId);
}

QVector<uchar> Model::getOtherClientID(quint64 uid) const
{
    QVector<uchar> clients = m_members->clientsOf(uid);
    if (uid == getLocalUserId())
        clients.removeAll(getClientID());
    return clients;
}

QString Model::getUserName(quint64 uid) const
{
    const auto *member = m_members->find(uid);
    return member ? member->name : QString();
}

QString Model::getMobilePhoneFromIM(quint64 uid) const
{
    const bool isLocal = uid == 0 || uid == getLocalUserId();
    return isLocal ? KvoEngine::CoreEngine::instance()->telephone() : QString();
}

int Model::getIdentity(quint64 uid) const
{
    const auto *member = m_members->find(uid);
    return member ? member->traits.role : 0;
}

bool Model::teaches() const
{
    return m_members->teaches(m_session.userId);
}

bool Model::teaches(quint64 uid) const
{
    return m_members->teaches(uid);
}

bool Model::mayOperate(quint64 uid) const
{
    // Here 0 is nobody, but isAuthorized(0) asks about the local member, as isFirstAuthorized()
    // does. Without the check, nobody would get the local member's rights.
    return teaches(uid) || (uid != 0 && m_userSettings->isAuthorized(uid));
}

bool Model::isTaught() const
{
    return m_members->isTaught();
}

Model::Presence Model::presence(quint64 uid) const
{
    // The local user is here even while the line is broken and the list is empty. A guest's id is
    // 0, which means nobody in this call, so it is left out.
    if (uid == m_session.userId && uid != 0)
        return Here;
    // The connection is asked first, because loseClass() empties the list. If user 7 has no client
    // in it, the answer is Gone while connected, but Unknown while the line is broken.
    return !m_members->isConnected() ? Unknown : m_members->clientsOf(uid).isEmpty() ? Gone : Here;
}

Model::Presence Model::presence(quint64 uid, uchar clientId) const
{
    // Only this very client is sure to be here. With user 7 on client 2, a broken line gives Here
    // for client 2 and Unknown for the same user's client 3.
    if (uid == m_session.userId && clientId == m_session.clientId)
        return Here;
    return !m_members->isConnected() ? Unknown : isOnline(uid, clientId) ? Here : Gone;
}

bool Model::isLastToKeep() const
{
    return m_members->isLastToKeep();
}

bool Model::isClientNew() const
{
    return true;
}

bool Model::isFirstAuthorized(bool) const
{
    // A lower rank goes first. The strict comparison below keeps the earlier member among equals:
    // a student, then assistants A and B, all authorized, have ranks 2, 1 and 1, and A is chosen.
    const auto rank = [this](const ClassMembers::Member &member) {
        return isTeacher(member.uid) ? 0 : isTeacherAssistant(member.uid) ? 1 : 2;
    };
    const ClassMembers::Member *first = nullptr;
    for (const auto &member : m_members->inOrder()) {
        if (m_userSettings->isAuthorized(member.uid) && (!first || rank(member) < rank(*first)))
            first = &member;
    }
    // When no one in the list is authorized, as when it is empty after a lost connection, the
    // local member's own right decides.
    return first ? first->uid == m_session.userId : m_userSettings->isAuthorized(0);
}

bool Model::isClientIdMinimum() const
{
    return m_members->isLowestClient();
}

// --- Kind of class

bool Model::isLocalClassroom() const
{
    return m_session.isLocal;
}

bool Model::isTabletClass() const
{
    return m_session.isTablet;
}

qint64 Model::classAge() const
{
    // The beginning is set when the class is up to date and stays over a lost connection, so the
    // age runs on meanwhile. A beginning of 5000 and a present time of 65000 give 60000 ms.
    return m_beginning == 0 ? 0 : Message::now() - m_beginning;
}

CommandClassroomState *Model::getCommandClassroomState()
{
    return &m_classroomState;
}

std::shared_ptr<CommandUserSettings> Model::getCommandUserSettings() const
{
    return m_userSettings;
}

const ClassroomConfig *Model::getOrganization() const
{
    return &m_session.organization;
}

bool Model::getCommonTrackParams(QMap<QString, QVariant> &params) const
{
    params.insert(QStringLiteral("course_id"), m_session.courseId);
    params.insert(QStringLiteral("lesson_id"), m_session.classroomId);
    params.insert(QStringLiteral("school_id"), m_session.schoolId);
    params.insert(QStringLiteral("user_type"), int(m_session.role));
    return true;
}

// --- Messages to the others

int Model::requestMolePalette(
    const QString &name, const QByteArray &data, quint64, bool isLocalDeliver, ushort, bool)
{
    return result(m_link->send({Message::Status, name.toUtf8(), data, flagsFor(isLocalDeliver)}));
}

int Model::sendChangedStatus(
    const QString &name, const QByteArray &data, quint64, StatusChanges::Fields changes, bool isLocalDeliver)
{
    // The same message as in requestMolePalette(), with the changed fields added; at the receivers
    // factsOf() hands them on.
    Message status{Message::Status, name.toUtf8(), data, flagsFor(isLocalDeliver)};
    status.changes = changes;
    return result(m_link->send(status));
}

int Model::requestMolePalette(const std::string &name, unsigned int length, char *data, bool, bool, ushort)
{
    // The bytes are copied into the message, so the caller keeps its buffer. A length of 0 makes
    // the data empty, which tells the class that the window has closed.
    return result(
        m_link->send({Message::Status, QByteArray::fromStdString(name), QByteArray(data, int(length))}));
}

int Model::countOnTheirWay(const QString &statusName) const
{
    return m_link->countOnTheirWay(statusName.toUtf8());
}

bool Model::waitsLongForSteps(const QString &fileId) const
{
    return m_link->waitsLongFor(MOLE::antCaveName(fileId).toUtf8());
}

int Model::requestAntMove(const QString &name, const QByteArray &data)
{
    return sendAntMove(name, data, false);
}

int Model::sendAntMove(const QString &name, const QByteArray &data, bool isLocalDeliver)
{
    return result(m_link->send({Message::AntMove, name.toUtf8(), data, flagsFor(isLocalDeliver)}));
}

int Model::regFootpath(const QString &name)
{
    // The 0 returned below only says that the channel was asked for. Its records come later
    // through footpathInform, and footpathTold marks the end of what the class had.
    m_link->openChannel(name.toUtf8());
    return 0;
}

int Model::unRegFootpath(const QString &name)
{
    m_link->closeChannel(name.toUtf8());
    return 0;
}

void Model::sendFootpath(const QString &name, const QByteArray &record, bool isLocalDeliver, int keySize)
{
    Message stroke{Message::Stroke, name.toUtf8(), record, flagsFor(isLocalDeliver)};
    // The size travels in one byte, so a key can have at most 255 bytes.
    stroke.keySize = quint8(keySize);
    // The channel is listed as soon as its stroke is sent, without waiting for an echo. If sending
    // fails, the list stays as it was.
    if (m_link->send(stroke))
        MoleDataManagerLi::instance()->m_channels.insert(name);
}

void Model::clearFootpath(const QStringList &names, const QByteArray &first)
{
    // Each board is cleared by a message of its own. One whose message isn't sent stays in the
    // list, while the others are still cleared.
    for (const QString &name : names) {
        if (m_link->send({Message::ClearStrokes, name.toUtf8(), first}))
            MoleDataManagerLi::instance()->m_channels.erase(name);
    }
}

void Model::tellCleared(const QString &name)
{
    // The record goes out before the clearing: members who have the channel open get it, and then
    // nothing of it is kept. In the other order it would stay for those who come later.
    sendFootpath(MOLE::ClearedDrawings, name.toUtf8());
    clearFootpath({MOLE::ClearedDrawings}); // members who come later needn't hear of it
}

void Model::showImage(const QString &url)
{
    emit imageShowRequested(url);
}

void Model::showEdb(const QString &fileId, const QString &url, const QString &fileName, bool editable)
{
    emit edbShowRequested(fileId, url, fileName, editable);
}

// --- Messages from the others

void Model::receive(const Message &message)
{
    // All kinds are listed and there is no default, so that a compiler can warn when a new kind
    // isn't handled here.
    switch (message.kind) {
    case Message::Joined:
    case Message::Left:
        receiveMember(message);
        break;
    case Message::Ready:
        m_isLive = true;
        m_beginning = message.time;
        // True only for the first Ready after a loss, so joining a class doesn't emit
        // connectionChanged(true). The hub starts over before the signal, whose handlers may leave
        // the class.
        if (std::exchange(m_isLost, false)) {
            m_liveHub->startOver();
            emit connectionChanged(true);
        }
        break;
    case Message::Authority:
        AuthorityChange change;
        // Data that can't be read changes nobody's rights.
        if (fromBytes(message.data, change))
            m_userSettings->change(change.uid, change.authorized);
        break;
    case Message::Status:
        receiveStatus(message);
        break;
    case Message::AntMove:
        receiveAntMove(message);
        break;
    case Message::Stroke:
        receiveStroke(message);
        break;
    case Message::ClearStrokes:
        receiveClearing(message);
        break;
    case Message::ChannelFilled:
        // Tells only that the channel has strokes. It is listed even if this member hasn't
        // registered it.
        MoleDataManagerLi::instance()->m_channels.insert(QString::fromUtf8(message.name));
        break;
    case Message::OpenChannel:
        // Coming in, this kind marks the end of what the class had kept of a registered channel.
        emit footpathTold(QString::fromUtf8(message.name));
        break;
    case Message::StreamWanted:
    case Message::StreamUnwanted:
    case Message::Picture:
    case Message::Sound:
        m_liveHub->receive(message);
        break;
    case Message::Confirmed:
    case Message::Seen:
    case Message::CloseChannel:
    case Message::OfferStream:
    case Message::EndStream:
    case Message::WatchStream:
    case Message::LeaveStream:
        break; // ClassroomLink hears the first one, and only members say the others
    }
}

void Model::receiveMember(const Message &message)
{
    // What is left of the time in which a teacher may be back. If the message is already 20000 ms
    // old, the timer runs for ComesBackMs - 20000 + 1 ms; the extra one puts it past the limit. It
    // is precise because a coarse timer may fire up to 5% early, when isTaught() would still say
    // yes.
    const qint64 comesBackMs = ClassTeachers::ComesBackMs - message.age();
    if (message.kind == Message::Left && message.time != 0 && comesBackMs > 0) // then isTaught() may end
        QTimer::singleShot(int(comesBackMs) + 1, Qt::PreciseTimer, this,
            [this, uid = message.uid] { emit onlineStateChanged(uid); });
    // Has to be read before the list changes. If the user has clients 2 and 5 and client 2 leaves,
    // this is 2 and the value read afterwards is 5, so the microphone's change is signalled with
    // 5.
    const uchar before = getCurrentMicDeviceClientID(message.uid);
    if (message.kind == Message::Joined)
        m_members->add(message);
    else if (!m_members->remove(message))
        return;
    const uchar now = getCurrentMicDeviceClientID(message.uid);

    const QPointer<Model> self(this); // the client may leave the class when it hears of this
    if (message.kind == Message::Left)
        emit quitClassroomForSalve(message.uid, message.clientId);
    // Emitted for every client that comes or goes, also when the user stays here with another one.
    // Handlers have to ask isOnline() for the state.
    if (self)
        emit onlineStateChanged(message.uid);
    if (self && now != before)
        emit OtherDeviceHardwareMgrImplement::getInstance()->signalCurrentMicDeviceClientChange(
            message.uid, now);
}

MOLE::StatusFacts Model::factsOf(const Message &status) const
{
    // The last fact is true only for another client of the local user. With user 7 on client 2
    // here, a status from 7 on client 3 gives true, while 7 on client 2 and 9 on client 3 give
    // false.
    return {status.changes, status.age(),
        status.uid == m_session.userId && status.clientId != m_session.clientId};
}

void Model::receiveStatus(const Message &message)
{
    const MOLE::StatusName name = MOLE::splitStatusName(QString::fromUtf8(message.name));
    // A name without a file id belongs to no window and is dropped.
    if (name.fileId.isEmpty())
        return;

    switch (name.kind) {
    case MOLE::StatusName::Window:
        // The two signals belong together and must stay in this order with nothing between them:
        // the facts carry no file id, so a receiver can only relate them to the status that
        // follows.
        emit statusFactsInform(factsOf(message));
        emit pptSharingInform(message.data, message.uid, name.fileId, MOLE::Palette, name.creatorClientId);
        break;
    case MOLE::StatusName::ExtendedWindow:
        // Until Ready has come, m_isLive is false, which marks the status as one that the class
        // had kept.
        emit pptExpansionSharingInform(message.data, name.screen, message.uid, name.fileId, MOLE::Palette,
            m_isLive, name.creatorClientId);
        break;
    case MOLE::StatusName::Extension:
        emit pptSharingExtensionInform(message.data, message.uid, name.fileId, MOLE::Palette);
        break;
    case MOLE::StatusName::Unknown:
        break;
    }
}

void Model::receiveAntMove(const Message &message)
{
    const QString name = QString::fromUtf8(message.name);
    // Steps for courseware reach the client as a pptSharingInform, with the prefix cut off so that
    // only the file id is left. All others go to ServerEvents under their full name.
    if (name.startsWith(MOLE::CoursewarePrefix)) {
        emit pptSharingInform(
            message.data, message.uid, name.mid(MOLE::CoursewarePrefix.size()), MOLE::AntMove, 0);
        return;
    }
    const MoleAntMoveItem::Body body{message.uid, message.name.toStdString(), {message.data.toStdString()}};
    emit ServerEvents::instance()->received(std::make_shared<MoleAntMoveItem>(body));
}

void Model::receiveStroke(const Message &message)
{
    if (!m_link->isOpen(message.name))
        return; // closed while this was on its way

    const QString name = QString::fromUtf8(message.name);
    if (name.startsWith(MOLE::CoursewarePrefix))
        emit pptSharingInform(
            message.data, message.uid, name.mid(MOLE::CoursewarePrefix.size()), MOLE::Footpath, 0);
    else
        emit footpathInform(name, message.data, message.uid, message.clientId);
}

void Model::receiveClearing(const Message &message)
{
    const QString name = QString::fromUtf8(message.name);
    // When a channel starts over, the class still has its strokes and only tells them again, so
    // the name stays in the list.
    if (!(message.flags & Message::StartOver))
        MoleDataManagerLi::instance()->m_channels.erase(name);
    const QPointer<Model> self(this);
    if (m_link->isOpen(message.name))
        emit footpathCleared(name, message.uid);
    // The data is the record with which the board begins anew, so it must follow the clearing.
    // receiveStroke() asks again whether the channel is open, since a handler of footpathCleared
    // may have closed it.
    if (self && !message.data.isEmpty())
        receiveStroke(message);
}

void Model::loseClass()
{
    // The client may leave the class when it hears of this.
    const QPointer<Model> self(this);
    // A second owner keeps the settings alive for takeAll() below, even if a handler of the first
    // signal deletes this object.
    const auto userSettings = m_userSettings;

    // Copied before the list is emptied, as these users are to be told of below.
    const std::set<quint64> uids = m_members->uids();
    // The whole state changes before the first signal, so that handlers find no members,
    // presence() says Unknown for the others and isUpToDate() is false. m_isLost makes the next
    // Ready report the connection as back.
    m_members->clear();
    m_isLive = false;
    m_isLost = true;
    m_liveHub->stop();
    MoleDataManagerLi::instance()->m_channels.clear();

    emit ServerEvents::instance()->received(std::make_shared<Relay::AccessDisconnected>());
    userSettings->takeAll();
    for (const quint64 uid : uids) {
        // Checked each time round, because any handler may have left the class. Whoever is in the
        // list at that moment isn't reported.
        if (self && !isOnline(uid))
            emit onlineStateChanged(uid);
    }
    // Comes last, when rights and members have already been dealt with.
    if (self)
        emit connectionChanged(false);
}
