#pragma once

#include "coursewarefolder.h"

// Homework boards on which students have written. Each student has a copy of his own. Where two have written
// on the same one at once, he has both.
namespace HandedIn {

using Files = QVector<CoursewareFolder::File>;

Files all(); // in folders named after the students
void putOwn(Files &disk, quint64 uid); // in place of the files that all students got
Files besides(const Files &disk, quint64 uid); // his other ones
QString folderOf(const CoursewareFolder::File &copy); // on the server; empty: it is none
QString correctorOf(const CoursewareFolder::File &copy); // who has written there since its student

} // namespace HandedIn
