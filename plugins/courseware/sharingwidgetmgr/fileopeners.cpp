/*
 * Collects the functions that open resolved files and connects them all to a resolver when a file
 * is asked for.
 */
#include "fileopeners.h"

#include <QVector>

namespace {

// Filled while the libraries load, in any order.
QVector<std::function<void(CoursewareFileDetail *, const ResolvedFile &)>> &openers()
{
    // A local static is built on first use, so entries made while other sources initialise find
    // the list ready.
    static QVector<std::function<void(CoursewareFileDetail *, const ResolvedFile &)>> list;
    return list;
}

} // namespace

bool FileOpeners::enter(Connect connect)
{
    openers().append(std::move(connect));
    return true;
}

bool FileOpeners::addType(const QString &fileType, const QStringList &outputs,
    const std::function<void(const ResolvedFile &, const QString &url)> &open)
{
    // signalOtherFile serves every added type, so each opener has to pass over files of other
    // types.
    const auto openOwn = [fileType, open](const ResolvedFile &file, const QString &url) {
        if (file.key.fileType == fileType)
            open(file, url);
    };
    return CoursewareFileDetail::addType(fileType, outputs, true)
        && add(&CoursewareFileDetail::signalOtherFile, openOwn);
}

void FileOpeners::connectAll(CoursewareFileDetail *resolver, const ResolvedFile &asked)
{
    for (const auto &connect : qAsConst(openers()))
        connect(resolver, asked);
}
