#pragma once

#include <QByteArray>

// What only the client and its service know. Here both are of one build, which has drawn these by lot.
namespace LocalSecrets {

QByteArray value(const char *setting);
void giveToClient(); // as settings for this run of the program, unless the user has others

} // namespace LocalSecrets
