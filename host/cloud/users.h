#pragma once

#include <QJsonObject>

struct CloudRequest;

// Everybody who has ever been here.
namespace Users {

QJsonObject names(); // by id
bool meet(const CloudRequest &request); // by "UID" and "userName"; false: that can't be kept

} // namespace Users
