#pragma once

#include <QPixmap>
#include <QString>

class QImageReader;

// Pictures of homework and exams on this computer: what came from the cloud, and what is on its way there.
// Files that exist are whole: they get their name last.
namespace PictureFiles {

// Made when missing; no slash at the end.
QString filesDir();
QString tempFilesDir();

// A bare name for a file of the cloud, which keeps its suffix: another one for another path, the same one
// with and without the server. Paths come from other members and are not to be trusted.
QString fileName(const QString &address);
QString fileSuffix(const QString &path); // letters and digits only

// The reader's picture as it was exported: not turned again.
QPixmap exported(QImageReader &reader);

// False when it doesn't fit on the disk; then nothing is left of it.
bool save(const QPixmap &picture, const QString &path);

} // namespace PictureFiles
