/*
 * Gives homework code its folders, file names and exported pictures by way of PictureFiles, and
 * adds small conversions for thumbnails, base64 text, recordings and durations. None of them keeps
 * any state.
 */
#include "homeworkutils.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCommon/picturefiles.h>

#include <QBuffer>
#include <QJsonObject>
#include <QMimeDatabase>

QString HomeworkUtils::getHomeworkFilesDir()
{
    return PictureFiles::filesDir();
}

QString HomeworkUtils::getHomeworkTempFilesDir()
{
    return PictureFiles::tempFilesDir();
}

QString HomeworkUtils::getFileName(const QString &serverPath)
{
    return PictureFiles::fileName(serverPath);
}

QString HomeworkUtils::getFileSuffix(const QString &path)
{
    return PictureFiles::fileSuffix(path);
}

QPixmap HomeworkUtils::adjustHomworkImage(QImageReader &reader, const QString &)
{
    return PictureFiles::exported(reader);
}

QPixmap HomeworkUtils::genThumb(const QPixmap &picture, const QSize &size)
{
    // The shape is kept: a picture of 400 x 300 in a size of 100 x 100 becomes 100 x 75.
    return picture.scaled(size, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}

QString HomeworkUtils::pixmapToBase64(const QPixmap &picture, const char *format)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    picture.save(&buffer, format);
    // Bare base64, without a "data:" prefix. If the picture can't be written in this format, the
    // buffer stays empty and so does the text.
    return QString::fromLatin1(buffer.data().toBase64());
}

std::tuple<QString, QString, QString> HomeworkUtils::extractUrlAndDurationFromTransData(
    const QString &transitionFiles, const QString &transitionData)
{
    const QJsonObject outputs
        = KvoBaseUtils::stringToJsonObject(transitionData).value(QLatin1String("output")).toObject();
    const auto textOf = [](const QJsonObject &output, const char *key) {
        return output.value(QLatin1String(key)).toVariant().toString();
    };
    // The first output that has a path wins; later ones aren't looked at. Data without any gives
    // three empty texts.
    for (const QJsonValue &value : outputs) {
        const QJsonObject output = value.toObject();
        const QString path = textOf(output, "path");
        if (path.isEmpty())
            continue;
        const QString thumb = textOf(output, "thumb");
        return {transitionFiles + path, textOf(output, "duration"),
            thumb.isEmpty() ? QString() : transitionFiles + thumb};
    }
    return {};
}

int HomeworkUtils::convertDuration(const QString &text, bool)
{
    int seconds = 0;
    // Each part moves the ones before it up by 60: "01:02:03" gives 1, 62, then 3723. A part that
    // is no number counts as 0.
    for (const QString &part : text.split(QLatin1Char(':')))
        seconds = seconds * 60 + part.toInt();
    return seconds;
}

bool HomeworkUtils::isAudioFile(const QString &extension)
{
    // Only the made-up name is matched, so no file has to exist. The extension comes without its
    // dot.
    const QMimeType type
        = QMimeDatabase().mimeTypeForFile(QStringLiteral("a.") + extension, QMimeDatabase::MatchExtension);
    return type.name().startsWith(QLatin1String("audio/"));
}
