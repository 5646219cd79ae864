#pragma once

#include "cloudmessages.h"

// Files as they were when a class opened them. Who comes later sees the same as all others, whatever has
// become of the file.
namespace KeptVersions {

// Keeps what the file holds now, and names that version; none of a file that can't be read or is too large.
QByteArray keep(const QString &path);

// The address says which version is meant: see withVersion().
CloudAnswer asAsked(const CloudRequest &request, const CloudAnswer &now);

} // namespace KeptVersions
