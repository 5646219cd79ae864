#include "model.h"

namespace {

QPointer<Model> s_model;
quint64 s_localUserId = 0;
uchar s_localGroupId = 0;

} // namespace

QPointer<Model> Model::getInstance()
{
    return s_model;
}

void Model::join(const ClassroomSession &session)
{
    leave();
    s_localUserId = session.userId;
    s_localGroupId = session.groupId;
    s_model = new Model(session);
}

void Model::leave()
{
    delete s_model;
}

Model::Model(const ClassroomSession &session)
    : m_session(session)
    , m_classroomState(session)
    , m_userSettings(std::make_shared<CommandUserSettings>())
{ }

Model::~Model() = default;

quint64 Model::getLocalUserId()
{
    return s_localUserId;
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
    return isOnline(uid) ? m_session.groupId : 0;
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
    return isOnline(uid) && m_session.isGroupLeader;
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

std::set<quint64> Model::getOnlinePersons() const
{
    return {m_session.userId};
}

bool Model::isOnline(quint64 uid) const
{
    return uid == 0 || uid == m_session.userId;
}

QString Model::getUserName(quint64 uid) const
{
    return isOnline(uid) ? m_session.userName : QString();
}

int Model::getIdentity(quint64 uid) const
{
    return isOnline(uid) ? m_session.role : 0;
}

bool Model::isClientNew() const
{
    return true;
}

bool Model::isFirstAuthorized(bool) const
{
    return m_userSettings->isAuthorized(0);
}

bool Model::isClientIdMinimum() const
{
    return true;
}

bool Model::isLocalClassroom() const
{
    return m_session.isLocal;
}

bool Model::isTabletClass() const
{
    return m_session.isTablet;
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

int Model::requestMolePalette(const QString &, const QByteArray &, quint64, bool, ushort, bool)
{
    return -1;
}

int Model::requestMolePalette(const std::string &, unsigned int, const char *, bool, bool, ushort)
{
    return -1;
}

int Model::requestAntMove(const QString &, const QByteArray &)
{
    return -1;
}

int Model::regFootpath(const QString &)
{
    return -1;
}

int Model::unRegFootpath(const QString &)
{
    return -1;
}

void Model::sendFootpath(const QString &, const QByteArray &, bool) { }

void Model::clearFootpath(const QStringList &) { }

void Model::showImage(const QString &url)
{
    emit imageShowRequested(url);
}

void Model::showEdb(const QString &fileId, const QString &url, const QString &fileName, bool editable)
{
    emit edbShowRequested(fileId, url, fileName, editable);
}
