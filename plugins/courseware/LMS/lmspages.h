#pragma once

#include <QString>

// Where the learning management system has its pages.
namespace LmsPages {

QString lmsCourseId(); // of the class, or of the group for which it is held

// A whole address (http and https) stays; everything else is a path on the web server. Empty: the course's
// own page.
QString address(const QString &url);

QString schoolId(const QString &url); // that the address names; may be empty

} // namespace LmsPages
