#pragma once

#include <QPixmap>
#include <QString>

#include <tuple>

class QImageReader;

// What all parts of the client know of homework: its files on this computer, pictures and recordings. See
// PictureFiles for folders and names.
namespace HomeworkUtils {

QString getHomeworkFilesDir();
QString getHomeworkTempFilesDir();
QString getFileName(const QString &serverPath);
QString getFileSuffix(const QString &path);

QPixmap adjustHomworkImage(QImageReader &reader, const QString &suffix);
QPixmap genThumb(const QPixmap &picture, const QSize &size); // fits into the size
QString pixmapToBase64(const QPixmap &picture, const char *format);

// Of a converted recording: its address without the server, "MM:SS", and the address of its picture.
std::tuple<QString, QString, QString> extractUrlAndDurationFromTransData(
    const QString &transitionFiles, const QString &transitionData);
int convertDuration(const QString &text, bool); // seconds
bool isAudioFile(const QString &extension);

} // namespace HomeworkUtils
