#pragma once

#include <QString>

// What a device names to cast here, new for each class.
namespace CastCode {

constexpr int Length = 8;
QString create();
bool isSame(const QString &code, const QString &typed);

} // namespace CastCode
