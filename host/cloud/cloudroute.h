#pragma once

#include "cloudmessages.h"

#include <QStringList>

#include <functional>

class CoursewareFolder;

// Answers of the service that depend on what is asked, or on what it was given before. What never changes is
// data: see host/samples. A kind of courseware enters its own in a source of its own in host/cloud/routes:
//
//     const CloudRoute tokens(CloudApi::FilmAccess, [](const CloudRequest &request) {
//         return CloudAnswer::success(…);
//     });
class CloudRoute final
{
public:
    using Answer = std::function<CloudAnswer(const CloudRequest &)>;
    using DiskAnswer = std::function<CloudAnswer(const CoursewareFolder &, const CloudRequest &)>;

    // path: without the leading slash; with one at its end it stands for all below it. Such a folder is open
    // to whoever has an address in it; all others take orders, which come by POST. Called on the server's
    // thread, one request at a time.
    CloudRoute(const QString &path, Answer answer);
    CloudRoute(const QStringList &paths, DiskAnswer answer); // of what lies on the user's disk
    CloudRoute(const CloudRoute &) = delete;
    CloudRoute &operator=(const CloudRoute &) = delete;

    static const CloudRoute *find(const QString &path); // null: there is none

    bool isFolder() const { return m_paths[0].isEmpty() || m_paths[0].endsWith(QLatin1Char('/')); }
    CloudAnswer answer(const CoursewareFolder &disk, const CloudRequest &request) const
    {
        return m_answer(disk, request);
    }

private:
    bool serves(const QString &path) const;

    const QStringList m_paths;
    const DiskAnswer m_answer;
};
