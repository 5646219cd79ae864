#pragma once

#include <QString>

// Takes a plugin of the client into the process.
namespace PluginHost {

QString defaultPath(); // of the courseware plugin

// Reads what the library says of itself before any of its code runs, then loads it. Returns what is wrong,
// for the user, or an empty text.
QString load(const QString &path);

} // namespace PluginHost
