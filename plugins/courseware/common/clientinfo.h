#pragma once

#include <QJsonObject>

// What pages may know of the class. type: "user", "classroom" or "roster"; of others, and outside a class,
// the object is empty.
QJsonObject clientInfo(const QString &type);

// The teachers and assistants who are in the class now, as JSON.
QString onlineTeacherLikePersons();
