/*
 * Copies a file that a window hands over into a waiting folder, uploads the copy, and deletes it
 * once the cloud has confirmed it. add makes the copy and its note, and send uploads and calls
 * itself again after each failure. The constructor sends what a former program left, for the same
 * user. A lock beside each copy keeps two programs from sending the same one; it is held as long
 * as a File that shares it exists, which includes those in a pending answer or retry.
 */
#include "diskuploads.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/ownfiles.h>
#include <KvoBase/programlock.h>
#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QDir>
#include <QEventLoopLocker>
#include <QJsonDocument>
#include <QJsonObject>
#include <QPointer>
#include <QStandardPaths>
#include <QTimer>

namespace {

constexpr int AgainMs = 5000;

const QString Name = QStringLiteral("name");
const QString FolderId = QStringLiteral("folderId");
const QString MadeOf = QStringLiteral("madeOf");
const QString BoardOfClass = QStringLiteral("classBoard");

QDir waitingFiles()
{
    const QDir folder(
        QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + QStringLiteral("/to-cloud-disk"));
    folder.mkpath(QStringLiteral("."));
    return folder;
}

// The name of each file here begins with its user. Beside it lies a note of what the cloud is to know.
QString startOfName()
{
    return OwnFiles::owner() + QLatin1Char('-');
}

const QString NoteSuffix = QStringLiteral(".json");

} // namespace

DiskUploads::DiskUploads()
{
    connect(KvoEngine::CoreEngine::instance(), &KvoEngine::CoreEngine::signalSaveToCloudDisk, this,
        [this](const QString &path, quint64 folderId) { add(path, folderId); });
    const QDir waiting = waitingFiles();
    // Searches for notes, so a copy that was cut short before its note was written isn't sent. The
    // note's name without ".json" is the path of the file.
    for (const QString &note : waiting.entryList({startOfName() + QLatin1Char('*') + NoteSuffix})) {
        const File file = waitingAt(waiting.filePath(note.chopped(NoteSuffix.size())));
        // Not held: another program is already at it.
        if (file.lock->isHeld())
            send(file, false);
    }
}

DiskUploads::File DiskUploads::waitingAt(const QString &path)
{
    const QJsonObject note = QJsonDocument::fromJson(WholeFile::read(path + NoteSuffix)).object();
    const auto text = [&note](const QString &key) { return note.value(key).toString(); };
    return {path, text(Name), text(FolderId).toULongLong(), {text(MadeOf), text(BoardOfClass)},
        std::make_shared<ProgramLock>(path + QStringLiteral(".lock"))};
}

// The note last: it says that the file is whole.
bool DiskUploads::keep(const File &file, const QString &path)
{
    // The folder's id is kept as text: as a JSON number it might pass through a double, which is
    // exact only up to 2^53, and the id has 64 bits.
    const QJsonObject note{{Name, file.name}, {FolderId, QString::number(file.folderId)},
        {MadeOf, file.origin.madeOf}, {BoardOfClass, file.origin.classBoard}};
    return WholeFile::writeUnsynced(path, WholeFile::read(file.path))
        && WholeFile::writeUnsynced(path + NoteSuffix, QJsonDocument(note).toJson(QJsonDocument::Compact));
}

void DiskUploads::add(const QString &path, quint64 folderId, const FileOrigin &origin)
{
    File file{path, QFileInfo(path).fileName(), folderId, origin};
    const QString copy = waitingFiles().filePath(startOfName() + KvoBaseUtils::createUuid());
    // If the copy can't be written, the file keeps the window's path and no lock, and is sent from
    // where it lies.
    if (keep(file, copy))
        file = waitingAt(copy);
    // Set after waitingAt, which has replaced the whole File.
    file.givenAs = path;
    send(file, true);
}

void DiskUploads::send(const File &file, bool isFirst)
{
    // The program ends after the answer: else the next one would send the file again.
    const auto onAnswer = [self = QPointer<DiskUploads>(this), file, isFirst,
                              stay = isFirst ? std::make_shared<QEventLoopLocker>() : nullptr](
                              const QString &, int networkError, int errorNo, quint64 userFileId,
                              const QString &savedName, const QString &) {
        // Both must agree: a network error of 0 with any errorNo but 1 is a failure too, and leads
        // to another attempt.
        const bool isSaved = networkError == 0 && errorNo == 1;
        // Done before the look at self, so that a late answer still clears up. The note goes
        // first: if the program ends in between, what remains isn't taken for a waiting file.
        if (isSaved && file.lock) {
            QFile::remove(file.path + NoteSuffix);
            QFile::remove(file.path);
        }
        if (!self)
            return;
        if (isSaved && !file.givenAs.isEmpty())
            emit KvoEngine::CoreEngine::instance()->savedToCloudDisk(file.givenAs, userFileId, savedName);
        const char *waits = file.lock ? "ID_Desktop_NotSavedToCloudDisk" : "ID_Desktop_NotSavedAnywhere";
        // Failed repeats stay silent, or the user would hear of the same file every few seconds.
        if (isSaved || isFirst)
            emit self->notice(isSaved ? qtTrId("ID_Desktop_SavedToCloudDisk").arg(savedName)
                                      : qtTrId(waits).arg(file.name));
        // The retry carries the file and its lock on but not the event loop locker, so it doesn't
        // keep the program running.
        if (!isSaved)
            QTimer::singleShot(AgainMs, self, [self, file] { self->send(file, false); });
    };
    FileOrigin origin = file.origin;
    origin.from = SavedFrom::Class;
    QString taskId;
    // The copy's name goes along, the same at each attempt and in the next program; a file that
    // couldn't be kept has none.
    FileUploadManager::instance()->requestUploadFile(taskId, file.path, file.name, file.folderId, 0, {},
        onAnswer, nullptr, 0, file.lock ? QFileInfo(file.path).fileName() : QString(), origin);
}
