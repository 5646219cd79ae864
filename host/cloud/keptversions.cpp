#include "keptversions.h"

#include "besideothers.h"
#include "clouddata.h"
#include "fileversion.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/wholefile.h>

#include <QDateTime>
#include <QDir>
#include <QThreadPool>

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

// Then it stays as long as a new one.
bool isKept(const QByteArray &version, qint64 size, const QDir &folder)
{
    QFile known(folder.filePath(QString::fromLatin1(version)));
    return known.open(QIODevice::ReadWrite | QIODevice::ExistingOnly) && known.size() == size
        && known.setFileTime(QDateTime::currentDateTime(), QFileDevice::FileModificationTime);
}

void makeRoom(qint64 bytes, const QDir &folder)
{
    const QDateTime oldest = QDateTime::currentDateTime().addDays(-KeptDays);
    for (const QFileInfo &kept : folder.entryInfoList(QDir::Files, QDir::Time)) { // the newest first
        bytes += kept.size();
        if (kept.lastModified() < oldest || bytes > MostBytes)
            QFile::remove(kept.filePath());
    }
}

QByteArray keepContent(QFile &file, const QDir &folder)
{
    QByteArray content;
    const QByteArray known = versionOf(file, &content);
    if (isKept(known, content.isEmpty() ? file.size() : content.size(), folder)) {
        makeRoom(0, folder);
        return known;
    }
    if (content.isEmpty())
        content = file.readAll();
    makeRoom(content.size(), folder);
    const QByteArray version = contentVersion(content);
    if (folder.mkpath(QStringLiteral(".")))
        WholeFile::write(folder.filePath(QString::fromLatin1(version)), content);
    return version;
}

} // namespace

CloudAnswer KeptVersions::keep(const QString &path, const Answer &answer)
{
    // Open from now on: a save puts another file in its place.
    const auto file = std::make_shared<QFile>(path);
    if (!file->open(QIODevice::ReadOnly) || file->size() > LargestFile)
        return answer(QByteArray());
    return besideOthers(
        &keeper(), [file, folder = keptFiles()] { return keepContent(*file, folder); }, answer);
}

void KeptVersions::tidyUp()
{
    const QDir data = QFileInfo(keptFiles().path()).dir(), all = QFileInfo(data.path()).dir();
    if (all.dirName() != QLatin1String("classes")) // each has a folder there
        return;
    keeper().start([all] {
        for (const QString &data : all.entryList(QDir::Dirs | QDir::NoDotAndDotDot))
            makeRoom(0, all.filePath(data + QStringLiteral("/versions")));
    });
}

CloudAnswer KeptVersions::asAsked(const CloudRequest &request, const CloudAnswer &now)
{
    const QString version = QFileInfo(request.fields.value(VersionField)).fileName();
    CloudAnswer kept = version.isEmpty() ? now : CloudAnswer::file(keptFiles().filePath(version));
    if (kept.bodyFile.isEmpty())
        return now;
    kept.version = version.toLatin1(); // its time changes with each class that opens it
    return kept;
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
