#pragma once

#include <QDebug>

// The one log line of an operation whose windows do not exist yet.
inline void notBuilt(const char *operation)
{
    qWarning() << operation << "opens nothing yet";
}
