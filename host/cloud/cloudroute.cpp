/*
 * Keeps a list of routes, which each one enters as it is built, and finds the first that serves a
 * path.
 */
#include "cloudroute.h"

#include <QVector>

#include <algorithm>

namespace {

// Filled while the library loads.
QVector<const CloudRoute *> &routes()
{
    // Made at the first call, so that routes in other sources may be built in any order.
    static QVector<const CloudRoute *> all;
    return all;
}

} // namespace

CloudRoute::CloudRoute(const QString &path, Answer answer)
    : CloudRoute(QStringList{path},
        [answer = std::move(answer)](
            const CoursewareFolder &, const CloudRequest &request) { return answer(request); })
{ }

CloudRoute::CloudRoute(const QStringList &paths, DiskAnswer answer)
    : m_paths(paths)
    , m_answer(std::move(answer))
{
    // The list holds the address, so a route must stay where it is.
    routes().append(this);
}

bool CloudRoute::serves(const QString &path) const
{
    return m_paths.contains(path) || (m_paths[0].endsWith(QLatin1Char('/')) && path.startsWith(m_paths[0]));
}

const CloudRoute *CloudRoute::find(const QString &path)
{
    const auto found = std::find_if(
        routes().cbegin(), routes().cend(), [&path](const CloudRoute *route) { return route->serves(path); });
    return found == routes().cend() ? nullptr : *found;
}
