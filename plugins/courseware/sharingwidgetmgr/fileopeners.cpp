#include "fileopeners.h"

#include <QVector>

namespace {

// Filled while the libraries load, in any order.
QVector<std::function<void(CoursewareFileDetail *, const ResolvedFile &)>> &openers()
{
    static QVector<std::function<void(CoursewareFileDetail *, const ResolvedFile &)>> list;
    return list;
}

} // namespace

bool FileOpeners::enter(Connect connect)
{
    openers().append(std::move(connect));
    return true;
}

void FileOpeners::connectAll(CoursewareFileDetail *resolver, const ResolvedFile &asked)
{
    for (const auto &connect : qAsConst(openers()))
        connect(resolver, asked);
}
