#pragma once

#include <QPixmap>
#include <QString>

class QImageReader;

// Pictures of exams on this computer. See PictureFiles for folders and names.
namespace ExamUtils {

QString getExamFilesDir();
QString getExamTempFilesDir();
QString getFileName(const QString &address); // the same with and without the server
QString getFileSuffix(const QString &path);
QPixmap adjustExamImage(QImageReader &reader, const QString &suffix);

} // namespace ExamUtils
