#pragma once

#include "cloudmessages.h"

#include <QVector>

// A folder of courseware as the cloud disk of the user: lists its files, describes them to the client and
// hands them out.
class CoursewareFolder final
{
public:
    struct File
    {
        quint64 id; // stays with the name
        QString name;
        qint64 size;
    };

    explicit CoursewareFolder(const QString &folder);
    static CoursewareFolder sample(); // made by the build

    QVector<File> files() const;

    // For CloudServer::setHandler().
    CloudAnswer answer(const CloudRequest &request) const;

private:
    QString m_folder;
};
