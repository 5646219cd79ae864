#include "unsavedboards.h"

#include "common/unsavedwork.h"

#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/edbfile.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QJsonArray>
#include <QJsonDocument>

#include <algorithm>

namespace {

using UnsavedWork::folder;
using UnsavedWork::hash;

const QString VersionsKey = QStringLiteral("versions"); // beside what else the file says of its picture

// The files of a board begin alike.
QString prefixOf(const QString &boardName)
{
    const quint64 user = KvoEngine::CoreEngine::instance()->userId();
    return hash(QString::number(user) + QLatin1Char('\n') + boardName) + QLatin1Char('-');
}

QString fileOf(const QString &boardName, const QString &version)
{
    return folder().filePath(prefixOf(boardName) + hash(version) + QStringLiteral(".edb"));
}

QString requestOf(const QString &fileId)
{
    const QPointer<Model> model = Model::getInstance();
    const quint64 course = model ? model->getCourseId() : 0;
    return folder().filePath(prefixOf(fileId) + QString::number(course) + QStringLiteral(".json"));
}

QStringList versionsOf(const QByteArray &edb)
{
    const auto board = EdbFile::fromBytes(edb);
    return board ? board->background.value(VersionsKey).toVariant().toStringList() : QStringList();
}

} // namespace

bool UnsavedBoards::keep(const QString &boardName, const QStringList &versions, BoardSnapshot board)
{
    board.background.insert(VersionsKey, QJsonArray::fromStringList(versions));
    const bool isKept = std::all_of(versions.begin(), versions.end(),
        [&](const QString &version) { return board.saveBoardFile(fileOf(boardName, version)); });
    if (!isKept)
        qWarning() << "What was drawn on a picture can't be kept:" << boardName;
    UnsavedWork::tidyUp();
    return isKept;
}

QByteArray UnsavedBoards::find(const QString &boardName, const QString &version)
{
    return WholeFile::read(fileOf(boardName, version));
}

QString UnsavedBoards::pictureBelow(
    const QString &version, const std::function<QString(const QString &address)> &boardOf)
{
    const QStringList names{QLatin1Char('*') + hash(version) + QStringLiteral(".edb")};
    for (const QFileInfo &file : folder().entryInfoList(names, QDir::Files)) {
        const auto board = EdbFile::fromBytes(WholeFile::read(file.filePath()));
        const QString address = board ? board->background.value(QLatin1String("url")).toString() : QString();
        if (fileOf(boardOf(address), version) == file.filePath()) // else it is another user's
            return address;
    }
    return {};
}

void UnsavedBoards::drop(const QString &boardName, const QString &version)
{
    const QString path = fileOf(boardName, version);
    for (const QString &other : versionsOf(WholeFile::read(path)))
        QFile::remove(fileOf(boardName, other));
    QFile::remove(path);
}

UnsavedBoards::Outdated UnsavedBoards::findOutdated(const QString &boardName, const QString &version)
{
    const QStringList names{prefixOf(boardName) + QLatin1Char('*')};
    for (const QFileInfo &file : folder().entryInfoList(names, QDir::Files, QDir::Time)) {
        const QByteArray edb = WholeFile::read(file.filePath());
        const QStringList versions = versionsOf(edb);
        if (!versions.isEmpty() && !versions.contains(version))
            return {versions.first(), edb};
    }
    return {};
}

void UnsavedBoards::keepRequest(const QString &fileId, const QJsonObject &request)
{
    if (!WholeFile::write(requestOf(fileId), QJsonDocument(request).toJson(QJsonDocument::Compact)))
        qWarning() << "What pictures are open can't be kept:" << fileId;
}

QJsonObject UnsavedBoards::findRequest(const QString &fileId)
{
    return QJsonDocument::fromJson(WholeFile::read(requestOf(fileId))).object();
}

void UnsavedBoards::dropRequest(const QString &fileId)
{
    QFile::remove(requestOf(fileId));
}
