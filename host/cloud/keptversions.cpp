#include "keptversions.h"

#include "clouddata.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/wholefile.h>

#include <QDateTime>
#include <QDir>
#include <QThreadPool>

#include <chrono>
#include <future>
#include <memory>

namespace {

const QString VersionField = QStringLiteral("contentVersion");
constexpr int KeptDays = 2; // no class lasts longer
constexpr qint64 LargestFile = 256 * 1024 * 1024;
constexpr qint64 MostBytes = 4 * LargestFile; // of all: whoever saves and opens in turn makes ever more

QDir keptFiles()
{
    return CloudData::path(QStringLiteral("versions"));
}

// One after the other: each may fill a quarter of a gigabyte of the memory.
QThreadPool &keeper()
{
    static QThreadPool thread;
    thread.setMaxThreadCount(1);
    return thread;
}

void keepContent(const QByteArray &content, const QByteArray &version, const QDir &folder)
{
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

CloudAnswer KeptVersions::keep(const QString &path, const Answer &answer)
{
    // Open from now on: who saves puts another one in its place.
    const auto file = std::make_shared<QFile>(path);
    if (!file->open(QIODevice::ReadOnly) || file->size() > LargestFile)
        return answer(QByteArray());
    const auto kept = std::make_shared<std::promise<QByteArray>>();
    keeper().start([file, kept, folder = keptFiles()] {
        const QByteArray content = file->readAll();
        const QByteArray version = contentVersion(content);
        keepContent(content, version, folder);
        kept->set_value(version);
    });
    CloudAnswer later;
    later.later = [version = kept->get_future().share(), answer]() -> std::optional<CloudAnswer> {
        const bool isKept = version.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        return isKept ? std::optional(answer(version.get())) : std::nullopt;
    };
    return later;
}

CloudAnswer KeptVersions::asAsked(const CloudRequest &request, const CloudAnswer &now)
{
    const QString version = QFileInfo(request.fields.value(VersionField)).fileName();
    const CloudAnswer kept = version.isEmpty() ? now : CloudAnswer::file(keptFiles().filePath(version));
    return kept.bodyFile.isEmpty() ? now : kept;
}

CloudAnswer KeptVersions::keepIfAsked(const CloudRequest &request, const CloudAnswer &now)
{
    if (request.fields.value(VersionField) != QLatin1String(CurrentVersion) || now.bodyFile.isEmpty())
        return now;
    return keep(now.bodyFile, [request, now](const QByteArray &version) {
        CloudRequest kept = request; // the file may be another one already
        kept.fields.insert(VersionField, QString::fromLatin1(version));
        return asAsked(kept, now);
    });
}
