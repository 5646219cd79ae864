#include "keptversions.h"

#include "clouddata.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/wholefile.h>

#include <QDateTime>
#include <QDir>

namespace {

constexpr int KeptDays = 2; // no class lasts longer
constexpr qint64 LargestFile = 256 * 1024 * 1024;
constexpr qint64 MostBytes = 4 * LargestFile; // of all: whoever saves and opens in turn makes ever more

QDir keptFiles()
{
    return CloudData::path(QStringLiteral("versions"));
}

void keepContent(const QByteArray &content, const QByteArray &version)
{
    const QDir folder = keptFiles();
    if (!folder.mkpath(QStringLiteral(".")))
        return;
    const QDateTime now = QDateTime::currentDateTime();
    const QString path = folder.filePath(QString::fromLatin1(version));
    QFile known(path);
    const bool isKept = known.open(QIODevice::ReadWrite | QIODevice::ExistingOnly)
        && known.size() == content.size() && known.setFileTime(now, QFileDevice::FileModificationTime);
    const QDateTime oldest = now.addDays(-KeptDays);
    qint64 bytes = isKept ? 0 : content.size();
    for (const QFileInfo &kept : folder.entryInfoList(QDir::Files, QDir::Time)) { // the newest first
        bytes += kept.size();
        if (kept.lastModified() < oldest || bytes > MostBytes)
            QFile::remove(kept.filePath());
    }
    if (!isKept)
        WholeFile::write(path, content);
}

} // namespace

QByteArray KeptVersions::keep(const QString &path)
{
    const QFileInfo file(path);
    if (!file.isReadable() || file.size() > LargestFile)
        return QByteArray();
    const QByteArray content = WholeFile::read(path);
    const QByteArray version = contentVersion(content);
    keepContent(content, version);
    return version;
}

CloudAnswer KeptVersions::asAsked(const CloudRequest &request, const CloudAnswer &now)
{
    const QString version = QFileInfo(request.fields.value(QStringLiteral("contentVersion"))).fileName();
    if (version.isEmpty())
        return now;
    if (version == QLatin1String(CurrentVersion) && !now.bodyFile.isEmpty())
        keep(now.bodyFile);
    const CloudAnswer kept = CloudAnswer::file(keptFiles().filePath(version));
    return kept.bodyFile.isEmpty() ? now : kept;
}
