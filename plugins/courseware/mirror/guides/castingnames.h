#pragma once

#include <QString>

// The name under which Apple devices find this computer. Contains the user's phone number, half hidden.
QString airPlayReceiverName();

// What devices scan: the address of the casting page, which has a query already, with the code of this class.
// A code that is not one of eight characters becomes "AAAAAAAA".
QString mirrorCodeUrl(const QString &url, const QString &code);
