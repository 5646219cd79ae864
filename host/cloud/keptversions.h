#pragma once

#include "cloudmessages.h"

#include <functional>

// Files as they were when a class opened them. Members who come later see the same as all others, whatever
// has become of the file.
namespace KeptVersions {

// Keeps what the file holds now, and only then answers; nobody else waits meanwhile. The version has no name
// if the file can't be read or is too large.
using Answer = std::function<CloudAnswer(const QByteArray &version)>;
CloudAnswer keep(const QString &path, const Answer &answer);

void tidyUp(); // also what other classes have left: they may never meet again

// The address says which version is meant: see withVersion().
CloudAnswer asAsked(const CloudRequest &request, const CloudAnswer &now);
CloudAnswer keepIfAsked(const CloudRequest &request, const CloudAnswer &now); // what the file holds now

} // namespace KeptVersions
