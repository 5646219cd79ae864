/*
 * Lays out the files of an editor in one common folder, and clears up behind programs that ended
 * without doing so. A window makes a folder of its own when it first needs one, and holds a lock
 * in it for as long as it uses it. Copies that shall outlive the window lie beside these folders,
 * with the board's id and the user in their names, so that unsentBoard() finds them by a pattern.
 * Undecided boards start in the window's folder and are moved out to these copies when it goes, by
 * the destructor or by the clearUp() of another window.
 */
#include "boardcache.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/ownfiles.h>
#include <KvoBase/programlock.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>

#include <QDateTime>
#include <QDir>
#include <QStandardPaths>

#include <filesystem>

namespace {

const QString OwnFolders = QStringLiteral("window-");
const QString LockName = QStringLiteral("in-use");
const QString Undecided = QStringLiteral("undecided/");
const QString Outgoing = QStringLiteral("outgoing/");

QString made(const QString &folder)
{
    // mkpath() also succeeds for a folder that exists, so this may be called before each use.
    return QDir().mkpath(folder) ? folder : QString();
}

QString fileIn(const QString &folder, const QString &name)
{
    // No folder must give an empty path, not a bare file name, which would lie in the current
    // directory.
    return folder.isEmpty() ? QString() : folder + KvoUtils::toPathEscaped(name);
}

QString startOfNames(quint64 fileId)
{
    // The hyphen ends the id: the pattern for board 4 begins with "4-" and doesn't match the
    // copies of board 42.
    return fileId == 0 ? QStringLiteral("new-") : QStringLiteral("%1-").arg(fileId);
}

// How the names of a board's copies begin. Several users may share a computer, and a board: each has his own.
QString startOfCopies(quint64 fileId)
{
    return startOfNames(fileId) + OwnFiles::owner() + QLatin1Char('-');
}

QString copyName(quint64 fileId, const QString &boardName)
{
    return startOfCopies(fileId) + BoardCache::fileNameOf(boardName);
}

QDateTime timeOf(const QString &path)
{
    return QFileInfo(path).lastModified();
}

} // namespace

BoardCache::BoardCache(Kind kind)
    : m_path(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation)
        + (kind == Homework ? QStringLiteral("/HomeworkCloudEdb/CacheFile/")
                            : QStringLiteral("/CloudEdb/CacheFile/")))
{ }

BoardCache::~BoardCache()
{
    // No file was ever asked for, or leaveFolder() has given the folder away.
    if (m_ownFolder.isEmpty())
        return;
    // The undecided boards are moved out while the lock still keeps others from clearing this
    // folder. The lock is given up before the removal, as its file lies inside.
    offerUndecided(m_ownFolder);
    m_lock.reset();
    QDir(m_ownFolder).removeRecursively();
}

QString BoardCache::fileNameOf(const QString &boardName)
{
    const QString suffix = QStringLiteral(".edb");
    return boardName.endsWith(suffix, Qt::CaseInsensitive) ? boardName : boardName + suffix;
}

QString BoardCache::folder() const
{
    return made(m_path);
}

QString BoardCache::savedBoard(const QString &boardName)
{
    return fileIn(ownFolder(), fileNameOf(boardName));
}

QString BoardCache::outgoingFile(const QString &fileName)
{
    const QString own = ownFolder();
    return own.isEmpty() ? own : fileIn(made(own + Outgoing), fileName);
}

QString BoardCache::undecidedBoard(quint64 fileId, const QString &boardName)
{
    return undecidedFile(copyName(fileId, boardName));
}

QString BoardCache::undecidedFile(const QString &name)
{
    const QString own = ownFolder();
    return own.isEmpty() ? own : fileIn(made(own + Undecided), name);
}

QString BoardCache::unsentBoard(quint64 fileId) const
{
    clearUp();
    return newestCopy(fileId);
}

QString BoardCache::newestCopy(quint64 fileId) const
{
    const QDir folder(m_path);
    // QDir::Time sorts the newest first, so first() is the latest copy of this user.
    const QStringList found
        = folder.entryList({startOfCopies(fileId) + QStringLiteral("*.edb")}, QDir::Files, QDir::Time);
    return found.isEmpty() ? QString() : folder.filePath(found.first());
}

QString BoardCache::ownUnsentBoard(quint64 fileId, const QString &boardName)
{
    // The path is chosen once. Later calls return it whatever their arguments are, so that one
    // window goes on writing to one copy, until takeUnsentBoard() sets another path.
    if (m_unsentBoard.isEmpty())
        m_unsentBoard = KvoUtils::handleSameFileName(fileIn(folder(), copyName(fileId, boardName)), false);
    return m_unsentBoard;
}

QString BoardCache::takeUnsentBoard(quint64 fileId, const QString &path)
{
    // The copy of a board in the cloud stays where it lies and becomes this window's own. An empty
    // path makes ownUnsentBoard() choose a new one next time.
    if (fileId != 0)
        return m_unsentBoard = path;
    const QString taken = undecidedFile(QFileInfo(path).fileName()); // other new boards don't offer it now
    // If it can't be moved, it is used where it lies.
    return QFile::rename(path, taken) ? taken : path;
}

bool BoardCache::isOutdated(quint64 fileId, const QString &unsentBoard) const
{
    // Compares two file times: with an arrival noted at 10:05, a copy written at 10:00 is outdated
    // and one written at 10:10 isn't.
    return timeOf(arrivalOf(fileId)) > timeOf(unsentBoard);
}

void BoardCache::noteArrival(quint64 fileId) const
{
    QFile arrival(arrivalOf(fileId));
    const QDir folder(m_path);
    // Copies of all users count here, as the mark serves each of them. Without a copy there is
    // nothing to compare it with, so it is removed.
    if (folder.entryList({startOfNames(fileId) + QStringLiteral("*.edb")}, QDir::Files).isEmpty())
        arrival.remove();
    else if (arrival.open(QIODevice::WriteOnly))
        arrival.setFileTime(QDateTime::currentDateTime(), QFileDevice::FileModificationTime);
}

// An empty file: its time counts, for all who use that disk.
QString BoardCache::arrivalOf(quint64 fileId) const
{
    const QString disk = KvoEngine::CoreEngine::instance()->disk();
    return m_path + startOfNames(fileId) + QStringLiteral("arrived")
        + (disk.isEmpty() ? disk : QLatin1Char('-') + OwnFiles::hash(disk));
}

// A link where the file system has them: boards are large, and replaced as a whole.
bool BoardCache::copy(const QString &from, const QString &to)
{
    const QString beside = to + QStringLiteral(".new");
    // A leftover of an earlier attempt would make both the link and QFile::copy() fail, since
    // neither replaces a file.
    QFile::remove(beside);
    std::error_code error;
    std::filesystem::create_hard_link(from.toStdU16String(), beside.toStdU16String(), error);
    if (error && !QFile::copy(from, beside))
        return false;
    // Unlike QFile::rename() this replaces an existing file, so the target has either its old or
    // its new content.
    std::filesystem::rename(beside.toStdU16String(), to.toStdU16String(), error);
    // Of two links to one file the system renames none.
    QFile::remove(beside);
    return !error;
}

void BoardCache::leaveFolder()
{
    // The destructor finds no folder of its own from now on and removes nothing.
    m_lock.reset();
    m_ownFolder.clear();
}

QString BoardCache::ownFolder()
{
    if (!m_ownFolder.isEmpty())
        return made(m_ownFolder);

    clearUp();
    const QString own = made(m_path + OwnFolders + KvoBaseUtils::createUuid() + QLatin1Char('/'));
    if (own.isEmpty())
        return own;
    m_ownFolder = own;
    m_lock = std::make_unique<ProgramLock>(own + LockName);
    return own;
}

// Behind programs that have died. Folders without a lock belong to somebody else until they are empty.
void BoardCache::clearUp() const
{
    const QDir folder(m_path);
    for (const QString &name : folder.entryList({OwnFolders + QLatin1Char('*')}, QDir::Dirs)) {
        QDir leftover(folder.filePath(name));
        if (!leftover.exists(LockName)) {
            // rmdir() removes empty folders only, so whatever still holds a file stays.
            leftover.rmdir(Undecided);
            leftover.rmdir(Outgoing);
            folder.rmdir(name);
            continue;
        }
        const ProgramLock lock(leftover.filePath(LockName));
        // Not getting the lock means that the folder's window is still alive.
        if (!lock.isHeld())
            continue;
        offerUndecided(leftover);
        leftover.removeRecursively();
    }
}

void BoardCache::offerUndecided(const QDir &own) const
{
    const QDir undecided(own.filePath(Undecided));
    // QFile::rename() doesn't replace an existing file, so the name goes through
    // handleSameFileName() first.
    for (const QString &board : undecided.entryList({QStringLiteral("*.edb")}, QDir::Files))
        QFile::rename(undecided.filePath(board), KvoUtils::handleSameFileName(m_path + board, false));
}
