#pragma once

#include <QJsonObject>
#include <QSet>

struct CloudRequest;

// Everybody who has ever been here.
namespace Users {

QJsonObject names(); // by id
bool meet(const CloudRequest &request); // by "UID" and "userName"; false: that can't be kept

QSet<quint64> teachers(); // and assistants: who came as one last
void setTeacher(quint64 uid, bool isTeacher);

} // namespace Users
