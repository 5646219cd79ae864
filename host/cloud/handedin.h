#pragma once

#include "coursewarefolder.h"

// Homework boards on which students have written. Each student has a copy of his own.
namespace HandedIn {

using Files = QVector<CoursewareFolder::File>;

Files all(); // in folders named after the students
void putOwn(Files &disk, quint64 uid); // in place of the files that all students got
QString folderOf(const CoursewareFolder::File &copy); // on the server; empty: it is none

// Takes the place of the user's copy, or of the one that he has opened as his teacher.
CloudAnswer take(const CloudRequest &request, const Files &disk);

} // namespace HandedIn
