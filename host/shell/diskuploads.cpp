#include "diskuploads.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/ownfiles.h>
#include <KvoBase/programlock.h>
#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QDir>
#include <QEventLoopLocker>
#include <QPointer>
#include <QStandardPaths>
#include <QTimer>

namespace {

constexpr int AgainMs = 5000;

QDir waitingFiles()
{
    const QDir folder(
        QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + QStringLiteral("/to-cloud-disk"));
    folder.mkpath(QStringLiteral("."));
    return folder;
}

// Each file has a folder of its own here, whose name says which user has sent it, where it goes, and what it
// was made of.
QString startOfName()
{
    return OwnFiles::owner() + QLatin1Char('-');
}

} // namespace

DiskUploads::DiskUploads(quint64 courseId)
    : m_courseId(courseId)
{
    connect(KvoEngine::CoreEngine::instance(), &KvoEngine::CoreEngine::signalSaveToCloudDisk, this,
        [this](const QString &path, quint64 folderId) { add(path, folderId); });
    const QDir waiting = waitingFiles();
    for (const QString &name : waiting.entryList({startOfName() + QLatin1Char('*')}, QDir::Dirs)) {
        const File file = waitingIn(waiting.filePath(name));
        if (file.lock->isHeld())
            send(file, false);
    }
}

DiskUploads::File DiskUploads::waitingIn(const QDir &folder)
{
    const QStringList name = folder.dirName().split(QLatin1Char('-'));
    return {folder.filePath(folder.entryList(QDir::Files | QDir::Hidden).value(0)), // ".env.txt" too
        name.value(1).toULongLong(), {name.value(2).toULongLong(), name.value(3)},
        std::make_shared<ProgramLock>(folder.path() + QStringLiteral(".lock"))};
}

void DiskUploads::add(const QString &path, quint64 folderId, const FileOrigin &origin)
{
    const QDir waiting = waitingFiles();
    const QString id = KvoBaseUtils::createUuid();
    const QString next = QStringLiteral("new-") + id; // until it is whole
    const QString name = startOfName()
        + QStringLiteral("%1-%2-%3-%4").arg(folderId).arg(origin.madeOf).arg(origin.classBoard, id);
    const QString copy = waiting.filePath(next + QLatin1Char('/') + QFileInfo(path).fileName());
    const bool isKept = waiting.mkdir(next) && WholeFile::writeUnsynced(copy, WholeFile::read(path))
        && QDir(waiting).rename(next, name);
    File file = isKept ? waitingIn(waiting.filePath(name)) : File{path, folderId, origin, nullptr};
    file.givenAs = path;
    send(file, true);
}

void DiskUploads::send(const File &file, bool isFirst)
{
    const QString name = QFileInfo(file.path).fileName();
    // The program ends after the answer: else the next one would send the file again.
    const auto onAnswer = [self = QPointer<DiskUploads>(this), file, name, isFirst,
                              stay = isFirst ? std::make_shared<QEventLoopLocker>() : nullptr](
                              const QString &, int networkError, int errorNo, quint64 userFileId,
                              const QString &savedName, const QString &) {
        const bool isSaved = networkError == 0 && errorNo == 1;
        if (isSaved && file.lock)
            QFileInfo(file.path).dir().removeRecursively();
        if (!self)
            return;
        if (isSaved && !file.givenAs.isEmpty())
            emit KvoEngine::CoreEngine::instance()->savedToCloudDisk(file.givenAs, userFileId, savedName);
        const char *waits = file.lock ? "ID_Desktop_NotSavedToCloudDisk" : "ID_Desktop_NotSavedAnywhere";
        if (isSaved || isFirst)
            emit self->notice(
                isSaved ? qtTrId("ID_Desktop_SavedToCloudDisk").arg(savedName) : qtTrId(waits).arg(name));
        if (!isSaved)
            QTimer::singleShot(AgainMs, self, [self, file] { self->send(file, false); });
    };
    QString taskId;
    FileUploadManager::instance()->requestUploadFile(taskId, file.path, name, file.folderId, 0, {}, onAnswer,
        nullptr, m_courseId, file.lock ? QFileInfo(file.path).dir().dirName() : QString(), file.origin);
}
