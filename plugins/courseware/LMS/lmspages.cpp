/*
 * Works out the course id, the full address and the school id for the pages. The functions keep no
 * state and don't depend on each other.
 */
#include "lmspages.h"

#include "common/outsideaddress.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoContactsEngine/contactsengine.h>
#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/model.h>

#include <QRegularExpression>

QString LmsPages::lmsCourseId()
{
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return QString::number(0);
    quint64 course = model->getCourseId();
    // In a cluster class the cluster's id replaces the course's. If none is found its id is 0, and
    // the course's own stays.
    if (model->getCommandClassroomState()->getSourceType() == ServerProxy::ClusterClass) {
        const auto cluster
            = KvoEngine::ContactsEngine::instance()->clusterOfClassroom(course, model->getClassroomId());
        if (cluster.id() != 0)
            course = cluster.id();
    }
    return QString::number(course);
}

QString LmsPages::address(const QString &url)
{
    // The prefix alone would also let a path like "httpdocs/a" through, so isWebAddress has to
    // agree.
    if (url.startsWith(QLatin1String("http")) && isWebAddress(QUrl(url)))
        return url;
    const QString path = url.isEmpty() ? QStringLiteral("/client/lmsbleach/lms-room/") : url;
    return KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->webHost(), path});
}

QString LmsPages::schoolId(const QString &url)
{
    // Also behind the "#", where these pages have their own addresses. The last one counts.
    const auto valueOf = [&url](const QString &name) {
        // The greedy ".*" runs to the last match: "?sid=1#/a?sid=2" gives 2. The "[&?]" keeps a
        // longer name such as "mysid" from matching.
        return QRegularExpression(QStringLiteral(".*[&?]%1=([0-9]+)").arg(name)).match(url).captured(1);
    };
    const QString sid = valueOf(QStringLiteral("sid"));
    // "schoolId" counts only if no "sid" with digits is found, wherever the two stand.
    return sid.isEmpty() ? valueOf(QStringLiteral("schoolId")) : sid;
}
