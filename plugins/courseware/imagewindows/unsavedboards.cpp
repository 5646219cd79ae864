#include "unsavedboards.h"

#include "common/unsavedwork.h"

#include <KvoBase/wholefile.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/edbfile.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QJsonArray>
#include <QJsonDocument>

#include <algorithm>

namespace {

using UnsavedWork::files;

const QString VersionsKey = QStringLiteral("versions"); // beside what else the file says of its picture
const QString SavedKey = QStringLiteral("isSaved");

QString boardOf(const QString &version)
{
    return OwnFiles::hash(version) + QStringLiteral(".edb");
}

QString requestOfClass()
{
    const QPointer<Model> model = Model::getInstance();
    return QString::number(model ? model->getCourseId() : 0) + QStringLiteral(".json");
}

QStringList versionsOf(const EdbFile &board)
{
    return board.background.value(VersionsKey).toVariant().toStringList();
}

QStringList versionsOf(const QByteArray &edb)
{
    const auto board = EdbFile::fromBytes(edb);
    return board ? versionsOf(*board) : QStringList();
}

bool write(const QString &boardName, const QStringList &versions, const QByteArray &edb)
{
    return std::all_of(versions.begin(), versions.end(), [&](const QString &version) {
        return WholeFile::writeUnsynced(files().path(boardName, boardOf(version)), edb);
    });
}

} // namespace

bool UnsavedBoards::keep(const QString &boardName, const QStringList &versions, BoardSnapshot board)
{
    board.background.insert(VersionsKey, QJsonArray::fromStringList(versions));
    const bool isKept = write(boardName, versions, board.toEdb().toBytes());
    if (!isKept)
        qWarning() << "What was drawn on a picture can't be kept:" << boardName;
    files().tidyUp();
    return isKept;
}

QByteArray UnsavedBoards::find(const QString &boardName, const QString &version)
{
    return files().read(boardName, boardOf(version));
}

QString UnsavedBoards::pictureBelow(
    const QString &version, const std::function<QString(const QString &address)> &nameOf)
{
    for (const QString &path : files().findOfAll(boardOf(version))) {
        const auto board = EdbFile::fromBytes(WholeFile::read(path));
        const QString address = board ? board->background.value(QLatin1String("url")).toString() : QString();
        if (files().find(nameOf(address), boardOf(version)).contains(path)) // else it is another user's
            return address;
    }
    return {};
}

void UnsavedBoards::drop(const QString &boardName, const QString &version)
{
    for (const QString &other : versionsOf(find(boardName, version)))
        files().drop(boardName, boardOf(other));
    files().drop(boardName, boardOf(version));
}

QByteArray UnsavedBoards::markSaved(const QString &boardName, const QString &version)
{
    std::optional<EdbFile> board = EdbFile::fromBytes(find(boardName, version));
    if (!board)
        return {};
    board->background.insert(SavedKey, true);
    const QByteArray edb = board->toBytes();
    write(boardName, versionsOf(*board), edb);
    return edb;
}

bool UnsavedBoards::isMarkedSaved(const QByteArray &edb)
{
    const auto board = EdbFile::fromBytes(edb);
    return board && board->background.value(SavedKey).toBool();
}

void UnsavedBoards::putBack(const QString &boardName, const QByteArray &edb)
{
    write(boardName, versionsOf(edb), edb);
}

UnsavedBoards::Outdated UnsavedBoards::findOutdated(const QString &boardName, const QStringList &present)
{
    for (const QString &path : files().find(boardName)) {
        const QByteArray edb = WholeFile::read(path);
        const QStringList versions = versionsOf(edb);
        const bool isOfPresent = std::any_of(versions.begin(), versions.end(),
            [&present](const QString &version) { return present.contains(version); });
        if (!versions.isEmpty() && !isOfPresent)
            return {versions.first(), edb};
    }
    return {};
}

void UnsavedBoards::keepRequest(const QString &fileId, const QJsonObject &request)
{
    if (!WholeFile::writeUnsynced(
            files().path(fileId, requestOfClass()), QJsonDocument(request).toJson(QJsonDocument::Compact)))
        qWarning() << "What pictures are open can't be kept:" << fileId;
}

QJsonObject UnsavedBoards::findRequest(const QString &fileId)
{
    return QJsonDocument::fromJson(files().read(fileId, requestOfClass())).object();
}

void UnsavedBoards::dropRequest(const QString &fileId)
{
    files().drop(fileId, requestOfClass());
}
