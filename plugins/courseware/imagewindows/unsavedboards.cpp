#include "unsavedboards.h"

#include "common/unsavedwork.h"

#include <KvoBase/wholefile.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/edbfile.h>

#include <QDebug>
#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>

#include <algorithm>

namespace {

using UnsavedWork::files;

const QString UrlKey = QStringLiteral("url"); // of the picture that a board file belongs to …
const QString VersionsKey = QStringLiteral("versions"); // … beside what else it says of that
const QString Request = QStringLiteral("request.json");

QStringList versionsIn(const QByteArray &edb)
{
    const auto board = EdbFile::fromBytes(edb);
    return board ? board->background.value(VersionsKey).toVariant().toStringList() : QStringList();
}

bool isOneOf(const QStringList &versions, const QStringList &others)
{
    return std::any_of(versions.begin(), versions.end(),
        [&others](const QString &version) { return others.contains(version); });
}

KeptWork::Test isOn(const QString &version)
{
    return [version](const QByteArray &edb) { return versionsIn(edb).contains(version); };
}

// Says which picture lies below the drawings on this version.
QString noteOf(const QString &version)
{
    return files().path(version, QStringLiteral("below"));
}

QByteArray toBytes(BoardSnapshot board, const QStringList &versions)
{
    const QString below = board.background.value(UrlKey).toString();
    for (const QString &version : versions) {
        if (version != below && !QFile::exists(noteOf(version)))
            WholeFile::writeUnsynced(noteOf(version), below.toUtf8());
    }
    board.background.insert(VersionsKey, QJsonArray::fromStringList(versions));
    return board.toEdb().toBytes();
}

} // namespace

UnsavedBoards::Board::Board(const Key &key)
    : key(key)
    , work(key.name, isOn(key.versions.first()))
{ }

void UnsavedBoards::Board::save(const BoardSnapshot &board, const QStringList &versions)
{
    work.save(toBytes(board, versions));
    state = Saved;
}

void UnsavedBoards::Board::drop()
{
    for (const QString &version : versionsIn(work.newest()))
        QFile::remove(noteOf(version));
    work.drop();
}

UnsavedBoards::Board &UnsavedBoards::of(const Key &key)
{
    const auto known = std::find_if(m_boards.begin(), m_boards.end(), [&](const Board &board) {
        return board.key.name == key.name && isOneOf(board.key.versions, key.versions);
    });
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
        m_areSavedHere |= board.state == Board::Saved;
        if (board.state == Board::Taken && !isPageNew && board.work.unsaved().isEmpty())
            board.drop();
    }
    m_boards.clear();
}

QString UnsavedBoards::pictureBelow(
    const QString &version, const std::function<QString(const QString &address)> &nameOf)
{
    const QString address = QString::fromUtf8(WholeFile::read(noteOf(version)));
    const bool isKept = !address.isEmpty() && !KeptWork::read(nameOf(address), isOn(version)).isEmpty();
    return isKept ? address : QString();
}

std::unique_ptr<KeptWork> UnsavedBoards::findOther(const Key &key)
{
    return std::make_unique<KeptWork>(key.name, [&](const QByteArray &edb) {
        const QStringList versions = versionsIn(edb);
        return !versions.isEmpty() && !isOneOf(versions, key.versions);
    });
}

void UnsavedBoards::keepRequest(const QString &fileId, const QJsonObject &request)
{
    if (!WholeFile::writeUnsynced(
            files().path(fileId, Request), QJsonDocument(request).toJson(QJsonDocument::Compact)))
        qWarning() << "What pictures are open can't be kept:" << fileId;
}

QJsonObject UnsavedBoards::findRequest(const QString &fileId)
{
    return QJsonDocument::fromJson(files().read(fileId, Request)).object();
}

void UnsavedBoards::dropRequest(const QString &fileId)
{
    files().drop(fileId, Request);
}
