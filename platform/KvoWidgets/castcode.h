#pragma once

#include <QString>

// What a device names to cast here: eight characters, new for each class.
namespace CastCode {

QString create();
bool isSame(const QString &code, const QString &typed);

} // namespace CastCode
