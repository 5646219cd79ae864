/*
 * Picks the cache folders for pictures and turns a cloud path or address into a name that fits on
 * the disk. Both folders are made on demand, and the first request for the lasting one also
 * removes its old files. Names depend on the path alone, so a picture is found again later without
 * any list of what was stored.
 */
#include "picturefiles.h"

#include <KvoUtils/kvoutils.h>

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>
#include <QStandardPaths>
#include <QUrl>

namespace {

QString existingDir(const char *name)
{
    const QString path
        = QStandardPaths::writableLocation(QStandardPaths::CacheLocation) + QLatin1String(name);
    QDir().mkpath(path);
    return path;
}

void removeUnread(const QString &dir)
{
    constexpr int KeptDays = 30;
    const QDateTime old = QDateTime::currentDateTime().addDays(-KeptDays);
    for (const QFileInfo &file : QDir(dir).entryInfoList(QDir::Files)) {
        // The later time counts, since a file system mounted without access times leaves the read
        // time behind.
        if (qMax(file.lastRead(), file.lastModified()) < old)
            QFile::remove(file.filePath());
    }
}

} // namespace

QString PictureFiles::filesDir()
{
    const QString dir = existingDir("/pictures/files");
    // A static is initialised once, so later calls skip the clearing.
    static const bool isCleared = (removeUnread(dir), true);
    Q_UNUSED(isCleared)
    return dir;
}

QString PictureFiles::tempFilesDir()
{
    return existingDir("/pictures/temp");
}

QString PictureFiles::fileName(const QString &address)
{
    static const QRegularExpression leadingSlashes(QStringLiteral("^/+"));

    QString path = address;
    const QUrl url(address);
    if (!url.host().isEmpty())
        path = url.path(QUrl::FullyDecoded);
    path.remove(leadingSlashes);

    const QByteArray hash = QCryptographicHash::hash(path.toUtf8(), QCryptographicHash::Sha256);
    // Cut for length; the hash of the whole path keeps equal beginnings apart.
    const QString name = KvoUtils::toPathEscaped(QFileInfo(path).completeBaseName()).left(40);
    const QString suffix = fileSuffix(path);
    return name + QLatin1Char('-') + QString::fromLatin1(hash.toHex().left(24))
        + (suffix.isEmpty() ? QString() : QLatin1Char('.') + suffix);
}

QString PictureFiles::fileSuffix(const QString &path)
{
    static const QRegularExpression allowed(QStringLiteral("^[A-Za-z0-9]{1,8}$"));
    const QString suffix = QFileInfo(path).suffix();
    return allowed.match(suffix).hasMatch() ? suffix : QString();
}
