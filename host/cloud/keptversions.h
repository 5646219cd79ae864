#pragma once

#include "cloudmessages.h"

// Files as they were when a class opened them. Who comes later sees the same as all others, whatever has
// become of the file.
namespace KeptVersions {

// The address says which version is meant: see withVersion().
CloudAnswer asAsked(const CloudRequest &request, const CloudAnswer &now);

} // namespace KeptVersions
