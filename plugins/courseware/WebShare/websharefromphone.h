#pragma once

#include <QString>

// The address that a phone has sent for the request, as JSON texts of the service: {"requestUUid"} and a
// list. Empty when it is meant for another request, or no web page.
QString addressFromPhone(const QString &appendix, const QString &sent, const QString &requestId);
