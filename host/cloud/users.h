#pragma once

#include <QJsonObject>
#include <QSet>

struct CloudRequest;

// Everybody who has ever been here.
namespace Users {

QJsonObject names(); // by id
bool meet(const CloudRequest &request); // by "UID" and "userName"; false: that can't be kept

// As what somebody came last.
enum Role { Student, Assistant, Teacher };
void setRole(quint64 uid, Role role);
QSet<quint64> teachers(); // and assistants
bool isTeacher(quint64 uid); // and no assistant

} // namespace Users
