#pragma once

#include <QJsonObject>
#include <QString>

// What the cloud keeps beyond its end, in a folder that one process alone writes in:
//
//   files/       what clients have saved, unless that goes into a folder of the user's own
//   records/     what is known of those files
//   documents/   online documents, as lists of their changes
//   texts/       what those have come to now and then
//   versions/    of files, as the class has opened them
//   handed-in/   homework boards, by student
//   answers/     to requests that made a file: their clients may ask again
//   uploads/     pictures and files that pages have handed in
//   *.json       lists
namespace CloudData {

void setFolder(const QString &folder); // before anything is asked; else there is one until this process ends
QString path(const QString &name); // of a file or folder in it

// Lists and other small things. keep() is false when the old one stays.
QJsonObject list(const QString &name);
bool keep(const QString &name, const QJsonObject &list);

} // namespace CloudData
