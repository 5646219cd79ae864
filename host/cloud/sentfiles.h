#pragma once

#include "coursewarefolder.h"

#include <QHash>

// Files that users have sent to each other. They stay where they are: who gets one finds it among what was
// sent to him, and is told once.
namespace SentFiles {

QHash<quint64, QString> sendersTo(quint64 user); // names, by file id; of files that were sent to him

// Each is told once, as soon as he is there. news: "fileName", the "userName" of whose it is, and what else
// his desktop needs to say it.
bool tell(const QStringList &users, const QJsonObject &news);

CloudAnswer take(const CloudRequest &request, const QVector<CoursewareFolder::File> &disk);

} // namespace SentFiles
