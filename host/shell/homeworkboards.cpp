/*
 * Uploads homework boards and keeps a note on disk for each until the cloud has taken it, so that
 * a board outlives a failed upload or the end of the program. handIn() writes the note, holds a
 * lock beside it and sends the file; the answer either removes the note and the files or renews
 * the note through keep(). The timer leads back to handInWaiting(), which skips notes that are
 * locked or whose board is open and gives the others to handIn() again. withWaiting() reads the
 * same notes to mark a listing.
 */
#include "homeworkboards.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/ownfiles.h>
#include <KvoBase/programlock.h>
#include <KvoBase/responsepod.h>
#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/icoursewaremgr.h>

#include <QApplication>
#include <QDateTime>
#include <QEventLoopLocker>
#include <QFile>
#include <QFileInfo>
#include <QJsonObject>
#include <QRegularExpression>
#include <QWidget>

#include <algorithm>
#include <memory>

namespace {

const QString ToHandIn = QStringLiteral("homework");

const QString LockEnd = QStringLiteral(".lock"); // of who is handing it in

constexpr int AgainMs = 5000;

// A note for each board that the cloud hasn't taken yet: the file's id there, where it lies here, and the
// file that is being sent.
OwnFiles notes()
{
    return OwnFiles(QStringLiteral("to-hand-in"));
}

QStringList waitingNotes()
{
    // A lock's path is its note's path with an ending, so the search may find it too; it must not
    // be read as a note.
    QStringList found = notes().find(ToHandIn);
    const auto isLock = [](const QString &path) { return path.endsWith(LockEnd); };
    found.erase(std::remove_if(found.begin(), found.end(), isLock), found.end());
    return found;
}

// Even an empty note gives one empty line, so first() can be called on the result. The other lines
// are read with value(), which gives an empty string when they are missing.
QStringList linesOf(const QString &note)
{
    return QString::fromUtf8(WholeFile::read(note)).split(QLatin1Char('\n'));
}

// The name comes from the path of the copy alone, so handing in the same board again replaces its
// note instead of adding a second one.
QString noteOf(const QString &copy)
{
    return notes().path(ToHandIn, OwnFiles::hash(copy));
}

void write(const QString &note, const QString &fileId, const QString &board, const QString &sent)
{
    WholeFile::writeUnsynced(note, QStringList{fileId, board, sent}.join(QLatin1Char('\n')).toUtf8());
}

void keep(const QString &fileId, const QString &path, const QString &copy)
{
    // An existing copy wins over the file that was sent; otherwise that file takes the copy's
    // name. If the renaming fails, it stays where it is and the note points there.
    const bool isCopied = QFile::exists(copy) || QFile::rename(path, copy);
    // On a later try both paths are the same, and removing one would delete the board itself.
    if (isCopied && path != copy)
        QFile::remove(path);
    const QString board = isCopied ? copy : path;
    write(noteOf(copy), fileId, board, board);
}

// Its user is asked whether to go on in it, or does so.
bool isOpen(const QString &board)
{
    const QWidgetList windows = QApplication::topLevelWidgets();
    return std::any_of(windows.begin(), windows.end(),
        [&board](const QWidget *window) { return window->isVisible() && window->windowFilePath() == board; });
}

// As its user knows it: copies have longer names.
QString nameOf(const QString &path)
{
    // "12-345-v0123456789abcdef-Cells.edb" becomes "Cells.edb"; the part with the v may be
    // missing.
    static const QRegularExpression startOfCopy(QStringLiteral("^\\d+-\\d+-(v[0-9a-f]{16}-)?"));
    return QFileInfo(path).fileName().remove(startOfCopy);
}

// Of a board that the cloud has taken.
QString whatBecame(const QString &name, const QJsonObject &answer)
{
    const QString beside = answer.value(QStringLiteral("savedBeside")).toString();
    const QString student = answer.value(QStringLiteral("correctedFor")).toString();
    if (!beside.isEmpty())
        return qtTrId("ID_SavedBesideOthers").arg(name, beside);
    return student.isEmpty() ? qtTrId("ID_Desktop_HandedIn").arg(name)
                             : qtTrId("ID_Desktop_Corrected").arg(student, name);
}

} // namespace

HomeworkBoards::HomeworkBoards(const ICoursewareMgr &files)
{
    connect(&files, &ICoursewareMgr::signalSaveHomeworkEdb, this,
        [this](const QString &fileId, const QString &path, const QString &copy) {
            handIn(fileId, path, copy, true);
        });
    m_again.setSingleShot(true);
    m_again.setInterval(AgainMs);
    connect(&m_again, &QTimer::timeout, this, &HomeworkBoards::handInWaiting);
    // Boards that an earlier program left behind are tried at once, without waiting for the timer.
    handInWaiting();
}

QJsonArray HomeworkBoards::withWaiting(QJsonArray files)
{
    QStringList waiting; // ids
    for (const QString &note : waitingNotes())
        waiting += linesOf(note).first();
    for (QJsonValueRef value : files) {
        QJsonObject file = value.toObject();
        const qint64 id = qint64(file.value(QStringLiteral("userFileId")).toDouble());
        if (!waiting.contains(QString::number(id)))
            continue;
        QJsonObject places = file.value(QStringLiteral("places")).toObject();
        for (QJsonValueRef note : places) {
            if (note == QLatin1String("handedIn") || note == QLatin1String("corrected"))
                note = QStringLiteral("waiting");
        }
        // toObject() gave copies, so the new notes reach the list only when both the places and
        // the file are put back.
        file.insert(QStringLiteral("places"), places);
        value = file;
    }
    return files;
}

void HomeworkBoards::handInWaiting()
{
    const QStringList waiting = waitingNotes();
    for (const QString &note : waiting) {
        auto lock = std::make_unique<ProgramLock>(note + LockEnd);
        if (lock->isTaken())
            continue; // this program or another one is handing it in
        const QStringList lines = linesOf(note);
        const QString board = lines.value(1);
        if (isOpen(board))
            continue;
        // Another program may have finished with this note since the list was made. Only the one
        // that manages to remove it goes on, so a board isn't sent twice from one note.
        const bool isOurs = QFile::remove(note);
        // handIn() takes the lock of this board itself and would find it held here.
        lock.reset();
        if (!isOurs || !QFile::exists(board)) // he has done so himself, or let it go
            continue;
        if (lines.value(2) != board)
            QFile::remove(lines.value(2)); // the program has died over it
        handIn(lines.first(), board, board, false);
    }
    // This also runs on after a round that sent everything; the first round that finds no notes
    // lets the timer rest.
    if (!waiting.isEmpty())
        m_again.start();
}

void HomeworkBoards::handIn(const QString &fileId, const QString &path, const QString &copy, bool isFirst)
{
    const QString name = path == copy ? nameOf(copy) : QFileInfo(path).fileName();
    // Taken before the upload, to be compared when the answer comes: another time then means that
    // the copy was saved meanwhile.
    const QDateTime copied = QFileInfo(copy).lastModified();
    const QString note = noteOf(copy);
    // The handler of the answer owns the lock, so it is held until the answer has been dealt with,
    // and handInWaiting() passes over this note until then.
    auto lock = std::make_shared<const ProgramLock>(note + LockEnd);
    write(note, fileId, QFile::exists(copy) ? copy : path, path); // this program may die before the answer
    // A first upload keeps the application from quitting until it is answered. A retry doesn't, as
    // its note is there for the next program. The files are dealt with even if this object is
    // gone; only the timer and the notice need it.
    const auto onAnswer = [=, self = QPointer<HomeworkBoards>(this),
                              stay = isFirst ? std::make_shared<QEventLoopLocker>() : nullptr,
                              lock = std::move(lock)](const QSharedPointer<ResponsePod> &answer) {
        const bool isSaved = answer->isOk() && answer->pareseErrorNo() == 1;
        if (isSaved) {
            QFile::remove(note);
            if (path != copy)
                QFile::remove(path);
            // Else he has saved the board again since, or may do so.
            if (QFileInfo(copy).lastModified() == copied && !isOpen(copy))
                QFile::remove(copy);
            emit ImSignalObject::instance()->signalRefreshCloudDisk();
        } else {
            keep(fileId, path, copy);
        }
        if (self && !isSaved)
            self->m_again.start();
        // A retry that fails says nothing, else the user would be told every few seconds.
        if (self && (isSaved || isFirst))
            emit self->notice(isSaved ? whatBecame(name, answer->getDataJsonObject())
                                      : qtTrId("ID_Desktop_NotHandedIn").arg(name));
    };
    KvoHttpManager::uploadFile(path,
        {{QStringLiteral("userFileId"), fileId}, {QStringLiteral("fileName"), name},
            {QStringLiteral("userName"), KvoEngine::CoreEngine::instance()->nickname()}},
        QStringLiteral("desktop/homework"), onAnswer, nullptr, {}, {}, baseIn(copy));
}
