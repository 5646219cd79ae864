#pragma once

#include "coursewarefolder.h"

// Homework boards on which students have written. Each student has a copy of his own, or two, where student
// and teacher have written at the same time.
namespace HandedIn {

using Files = QVector<CoursewareFolder::File>;

Files all(); // in folders named after the students
// Each in place of the board that it was made of, as long as that is the same. Returns the student's others,
// but for those of boards that the student has made and changed since: such a board is one with its copy.
Files putOwn(Files &disk, quint64 uid);
QString folderOf(const CoursewareFolder::File &copy); // on the server; empty: it is none

} // namespace HandedIn
