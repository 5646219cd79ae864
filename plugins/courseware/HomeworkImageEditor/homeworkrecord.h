#pragma once

#include <QJsonArray>
#include <QJsonObject>
#include <QVector>

// The pictures of a homework: a JSON record each, as the editor keeps them. The page that asks for them names
// files of the cloud by id ("cloud entries") or pictures of the homework storage by path.
namespace HomeworkRecord {

QString text(const QJsonObject &object, const char *key); // numbers as their digits

QJsonObject fromEntry(const QJsonObject &entry);
// As the page gets it back. What this member hasn't saved comes back as it was given.
QJsonObject toEntry(const QJsonObject &record);
// What the other members get of it.
QJsonObject shared(const QJsonObject &record);

// What names the picture as it is now, and as the page has given it: the page may not learn of what was saved
// since.
QString version(const QJsonObject &record);
QString givenVersion(const QJsonObject &record);
// What was saved of the picture since it was given like this, if the list knows; else the record itself.
QJsonObject newest(const QJsonObject &record, const QJsonArray &list);
// With what was saved on it since, if the class knows: the page hears of that later, from who has saved it.
QJsonObject asInClass(QJsonObject record, const QJsonArray &shared, bool isOwn);

// The ids that the service has to look up; none for pictures given by path.
QVector<QString> fileIds(const QJsonObject &record);
// Takes over from the service's records where the files of a picture lie, and whether one of them is blocked.
void takeFiles(QJsonObject &record, const QJsonArray &fileRecords);
constexpr int BlockedError = 1023; // of the service
bool isBlocked(const QJsonObject &record);

QJsonArray attachedFiles(const QJsonObject &record); // with "fileId" and "fileName"
void clearMarks(QJsonObject &record);

bool hasBoard(const QJsonObject &record); // somebody has written on the picture
// The strokes of a board file that can't be read are only in the picture itself, which the others see too.
void setLocked(QJsonObject &record, bool locked);

} // namespace HomeworkRecord
