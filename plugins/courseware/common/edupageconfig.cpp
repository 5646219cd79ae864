#include "edupageconfig.h"

#include "outsideaddress.h"

#include <KvoBase/kvosettings.h>
#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/model.h>

#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>
#include <QUrlQuery>

#include <initializer_list>

namespace {

const QString Url = QStringLiteral("url");
const QString Size = QStringLiteral("size");

// Reference units.
constexpr QSize UsualSize(600, 400);
constexpr QSize UsualSmallestSize(300, 200);
constexpr int NarrowestWindow = 100;
constexpr QSize LargestWindow(1280, 560);
constexpr QSize LargestSmallestWindow(1280, 600);

QRegularExpressionMatch matchSizes(const QVariant &sizes)
{
    static const QRegularExpression list(QStringLiteral(R"(^(\d+)[xX×*](\d+)(, *(\d+)[xX×*](\d+))*$)"));
    return list.match(sizes.toString());
}

QSize sizeAt(const QRegularExpressionMatch &sizes, int group, const QSize &largest)
{
    const auto number
        = [&sizes](int group, int most) { return int(qMin(sizes.captured(group).toDouble(), double(most))); };
    return {number(group, largest.width()), number(group + 1, largest.height())};
}

QSize windowSizeAt(const QRegularExpressionMatch &sizes, int group, const QSize &largest, const QSize &usual)
{
    const QSize size = sizeAt(sizes, group, largest);
    return size.isEmpty() ? usual : size.expandedTo({NarrowestWindow, 0});
}

QString addMasterClassIdToJsonUrl(const QString &url, const EduPageVisit &visit)
{
    if (!visit.isInMasterRoom)
        return url;
    const QString masterClassId = QStringLiteral("masterClassId");
    QUrl address = QUrl::fromUserInput(url);
    QUrlQuery query(address);
    if (!query.hasQueryItem(masterClassId))
        query.addQueryItem(masterClassId, QString::number(visit.classroomId));
    address.setQuery(query);
    return address.toString();
}

} // namespace

EduPageVisit EduPageVisit::current(quint64 openerUid)
{
    EduPageVisit visit;
    if (const auto model = Model::getInstance()) {
        const CommandClassroomState &state = *model->getCommandClassroomState();
        visit.schoolId = model->getSchoolId();
        visit.courseId = model->getCourseId();
        visit.classroomId = model->getClassroomId();
        visit.isInMasterRoom = state.isMasterClassroom();
        visit.isInSlaveRoom = state.isSlaveClassroom();
        visit.masterCourseId = state.getMasterCourseId();
        visit.masterClassroomId = state.getMasterClassId();
        visit.role = state.getLocalPersonRoleInClass();
    }
    visit.openerUid = openerUid;
    visit.userId = KvoEngine::CoreEngine::instance()->userId();
    visit.nickname = KvoEngine::CoreEngine::instance()->nickname();
    visit.language = KvoSettings::instance()->getUiLocaleLang().bcp47Name();
    if (visit.language == QLatin1String("zh"))
        visit.language = QStringLiteral("zh-CN");
    return visit;
}

bool EduPageConfig::validateJson(const QString &json, const EduPageVisit &visit)
{
    QJsonParseError error;
    const QJsonDocument document = QJsonDocument::fromJson(json.toUtf8(), &error);
    if (!document.isObject()) {
        qInfo() << "edu file parse error," << error.errorString();
        return false;
    }

    QJsonObject file = document.object();
    if (file.contains(Url))
        file[Url] = addMasterClassIdToJsonUrl(file.value(Url).toString(), visit);
    for (const char *key :
        {"url", "uid", "nickname", "identity", "title", "zembra_authority", "show_navigation", "size"}) {
        const QString name = QLatin1String(key);
        if (file.contains(name))
            m_eduParams[name] = file.value(name).toVariant();
        else
            qInfo() << "edu doesn't contains" << key;
    }
    if (!file.contains(Size))
        m_eduParams[Size] = QStringLiteral("600x400,300x200");
    m_text = QString::fromUtf8(QJsonDocument(file).toJson(QJsonDocument::Compact));
    return file.contains(Url) && isWebAddress(url());
}

QUrl EduPageConfig::url() const
{
    return QUrl::fromUserInput(m_eduParams.value(Url).toString());
}

QUrl EduPageConfig::urlFor(const EduPageVisit &visit) const
{
    QUrl address = url();
    QUrlQuery query(address); // what the address has already stays, and stays in front
    const auto add = [&query](const char *key, const QString &value) {
        query.addQueryItem(QLatin1String(key), QString::fromLatin1(QUrl::toPercentEncoding(value)));
    };
    const auto addNumber = [&add](const char *key, quint64 value) { add(key, QString::number(value)); };

    addNumber("schoolId", visit.schoolId);
    if (visit.isInSlaveRoom) {
        addNumber("courseId", visit.masterCourseId);
        addNumber("subcourseId", visit.courseId);
        addNumber("classId", visit.masterClassroomId);
        addNumber("subclassId", visit.classroomId);
    } else {
        addNumber("courseId", visit.courseId);
        addNumber("classId", visit.classroomId);
    }
    addNumber("initiatorUid", visit.openerUid);
    if (flag("uid"))
        addNumber("uid", visit.userId);
    if (flag("nickname"))
        add("nickname", visit.nickname);
    if (flag("identity"))
        add("identity", getRoleName(visit.role));
    add("deviceType", QStringLiteral("pc"));
    add("lang", visit.language);

    address.setQuery(query);
    return address;
}

bool EduPageConfig::hasSizes() const
{
    return matchSizes(m_eduParams.value(Size)).hasMatch();
}

QSize EduPageConfig::size() const
{
    constexpr int Largest = 1000000;
    return sizeAt(matchSizes(m_eduParams.value(Size)), 1, {Largest, Largest});
}

QSize EduPageConfig::windowSize() const
{
    return windowSizeAt(matchSizes(m_eduParams.value(Size)), 1, LargestWindow, UsualSize);
}

QSize EduPageConfig::smallestWindowSize() const
{
    return windowSizeAt(matchSizes(m_eduParams.value(Size)), 4, LargestSmallestWindow, UsualSmallestSize);
}

QString EduPageConfig::getRoleName(int role)
{
    switch (role) {
    case ClassroomSession::Student:
        return QStringLiteral("student");
    case ClassroomSession::Teacher:
        return QStringLiteral("teacher");
    case ClassroomSession::Assistant:
        return QStringLiteral("assistant");
    default:
        return QStringLiteral("auditor");
    }
}
