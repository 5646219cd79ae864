/*
 * Holds the kept work of each picture, which is recognized by its name and at least one common
 * version. The versions are written into the board file itself, where later look-ups read them. A
 * board that save() has marked as Saved becomes Taken through onTaken(), and leaveToNextWindow()
 * goes by that state when it drops work and empties the list.
 */
#include "unsavedboards.h"

#include "common/unsavedwork.h"

#include <KvoBase/wholefile.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/edbfile.h>

#include <QDebug>
#include <QJsonArray>
#include <QJsonDocument>

#include <algorithm>

namespace {

using UnsavedWork::files;

const QString Request = QStringLiteral("request.json");

QStringList versionsIn(const QByteArray &edb)
{
    // Bytes that are no board give an empty list, which matches no version.
    const auto board = EdbFile::fromBytes(edb);
    return board ? board->background.value(UnsavedBoards::VersionsKey).toVariant().toStringList()
                 : QStringList();
}

bool isOneOf(const QStringList &versions, const QStringList &others)
{
    return std::any_of(versions.begin(), versions.end(),
        [&others](const QString &version) { return others.contains(version); });
}

KeptWork::Test isOn(const QString &version)
{
    // Captured by value, since the returned test outlives the parameter.
    return [version](const QByteArray &edb) { return versionsIn(edb).contains(version); };
}

QByteArray toBytes(BoardSnapshot board, const QStringList &versions)
{
    // The board is a copy, so the caller's snapshot doesn't get the versions.
    board.background.insert(UnsavedBoards::VersionsKey, QJsonArray::fromStringList(versions));
    return board.toEdb().toBytes();
}

} // namespace

// The key needs at least one version, as first() may not be called on an empty list.
UnsavedBoards::Board::Board(const Key &key)
    : key(key)
    , work(key.name, isOn(key.versions.first()))
{ }

void UnsavedBoards::Board::save(const BoardSnapshot &board, const QStringList &versions)
{
    work.save(toBytes(board, versions));
    state = Saved;
}

QByteArray UnsavedBoards::Board::unknown() const
{
    // Unsaved work goes before saved work.
    const QByteArray unsaved = work.unsaved();
    if (!unsaved.isEmpty())
        return unsaved;
    const QByteArray saved = work.saved();
    // For the versions {v3, v2}, work saved as v2 is returned, while work saved as v3 is known
    // already and gives nothing.
    return versionsIn(saved).value(0) == key.versions.first() ? QByteArray() : saved;
}

UnsavedBoards::Board &UnsavedBoards::of(const Key &key)
{
    // A board with {b, a} is found for {c, b}, as both have b. It keeps the key that it was made
    // with.
    const auto known = std::find_if(m_boards.begin(), m_boards.end(), [&](const Board &board) {
        return board.key.name == key.name && isOneOf(board.key.versions, key.versions);
    });
    // A list, because callers hold the reference while other boards may be added: its elements
    // don't move.
    return known == m_boards.end() ? m_boards.emplace_back(key) : *known;
}

void UnsavedBoards::keep(const Key &key, const BoardSnapshot &board)
{
    m_areKept = of(key).work.keep(toBytes(board, key.versions));
    if (!m_areKept)
        qWarning() << "What was drawn on a picture can't be kept:" << key.name;
}

void UnsavedBoards::giveUp(const QStringList &names)
{
    for (Board &board : m_boards) {
        // Several boards can have this name, with no version in common. The loop goes on to reach
        // them all.
        if (names.contains(board.key.name))
            board.work.giveUp();
    }
}

void UnsavedBoards::onTaken()
{
    for (Board &board : m_boards) {
        if (board.state == Board::Saved)
            board.state = Board::Taken;
    }
}

void UnsavedBoards::leaveToNextWindow(bool isPageNew)
{
    m_areSavedHere = false;
    for (Board &board : m_boards) {
        // Saved, but not taken: the work stays for a later window, and areSavedHere() tells of it.
        m_areSavedHere |= board.state == Board::Saved;
        // Strokes that came after the saving keep the work from being dropped.
        if (board.state == Board::Taken && !isPageNew && board.work.unsaved().isEmpty())
            board.work.drop();
    }
    // References that of() has returned end here.
    m_boards.clear();
}

std::unique_ptr<KeptWork> UnsavedBoards::findOther(const Key &key)
{
    return std::make_unique<KeptWork>(key.name, [&](const QByteArray &edb) {
        const QStringList versions = versionsIn(edb);
        // Without versions nothing says what the work was drawn on, so it isn't offered.
        return !versions.isEmpty() && !isOneOf(versions, key.versions);
    });
}

bool UnsavedBoards::knowsSaved(const QJsonObject &picture, const KeptWork &work)
{
    const QStringList saved = versionsIn(work.saved());
    // The first version is the one that the work was saved as. A picture without a list of
    // versions knows none.
    return !saved.isEmpty() && picture.value(VersionsKey).toArray().contains(saved.first());
}

void UnsavedBoards::keepRequest(const QString &fileId, const QJsonObject &request)
{
    if (!WholeFile::writeUnsynced(
            files().path(fileId, Request), QJsonDocument(request).toJson(QJsonDocument::Compact)))
        qWarning() << "What pictures are open can't be kept:" << fileId;
}

QJsonObject UnsavedBoards::findRequest(const QString &fileId)
{
    // Content that isn't a JSON object gives an empty one, too.
    return QJsonDocument::fromJson(files().read(fileId, Request)).object();
}

void UnsavedBoards::dropRequest(const QString &fileId)
{
    files().drop(fileId, Request);
}
