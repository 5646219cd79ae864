#include "cloudroute.h"

#include <QVector>

#include <algorithm>

namespace {

// Filled while the library loads.
QVector<const CloudRoute *> &routes()
{
    static QVector<const CloudRoute *> all;
    return all;
}

} // namespace

CloudRoute::CloudRoute(const QString &path, Answer answer)
    : m_path(path)
    , m_answer(std::move(answer))
{
    routes().append(this);
}

bool CloudRoute::serves(const QString &path) const
{
    return path == m_path || (m_path.endsWith(QLatin1Char('/')) && path.startsWith(m_path));
}

const CloudRoute *CloudRoute::find(const QString &path)
{
    const auto found = std::find_if(
        routes().cbegin(), routes().cend(), [&path](const CloudRoute *route) { return route->serves(path); });
    return found == routes().cend() ? nullptr : *found;
}
