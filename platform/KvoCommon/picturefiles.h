#pragma once

#include <QString>

// Pictures of homework and exams on this computer: what came from the cloud, and what is on its way there.
// Files that exist are whole: they get their name last.
namespace PictureFiles {

// Made when missing; no slash at the end.
QString filesDir(); // each program first clears it of what nobody has read for a month
QString tempFilesDir();

// A bare name for a file of the cloud, which keeps its suffix: another one for another path, the same one
// with and without the server. Paths come from other members and are not to be trusted.
QString fileName(const QString &address);
QString fileSuffix(const QString &path); // letters and digits only

} // namespace PictureFiles
