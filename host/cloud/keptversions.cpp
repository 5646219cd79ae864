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

void keepContent(const QByteArray &content)
{
    const QDir folder = keptFiles();
    if (!folder.mkpath(QStringLiteral(".")))
        return;
    const QDateTime oldest = QDateTime::currentDateTime().addDays(-KeptDays);
    qint64 bytes = content.size();
    for (const QFileInfo &kept : folder.entryInfoList(QDir::Files, QDir::Time)) { // the newest first
        bytes += kept.size();
        if (kept.lastModified() < oldest || bytes > MostBytes)
            QFile::remove(kept.filePath());
    }
    WholeFile::write(folder.filePath(QString::fromLatin1(contentVersion(content))), content);
}

} // namespace

QByteArray KeptVersions::keep(const QString &path)
{
    const QFileInfo file(path);
    if (!file.isReadable() || file.size() > LargestFile)
        return QByteArray();
    const QByteArray content = WholeFile::read(path);
    keepContent(content);
    return contentVersion(content);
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
