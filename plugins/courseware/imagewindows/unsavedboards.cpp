#include "unsavedboards.h"

#include <KvoCoreEngine/coreengine.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/edbfile.h>

#include <QCryptographicHash>
#include <QDebug>
#include <QDir>
#include <QJsonArray>
#include <QStandardPaths>

namespace {

const QString VersionsKey = QStringLiteral("versions"); // beside what else the file says of its picture

QString fileOf(const QString &boardName, const QString &version)
{
    const QString folder
        = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + QStringLiteral("/unsaved");
    QDir().mkpath(folder);
    const QStringList parts{QString::number(KvoEngine::CoreEngine::instance()->userId()), boardName, version};
    const QByteArray name
        = QCryptographicHash::hash(parts.join(QLatin1Char('\n')).toUtf8(), QCryptographicHash::Sha256);
    return QStringLiteral("%1/%2.edb").arg(folder, QString::fromLatin1(name.toHex()));
}

QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

} // namespace

void UnsavedBoards::keep(const QString &boardName, const QStringList &versions, BoardSnapshot board)
{
    board.background.insert(VersionsKey, QJsonArray::fromStringList(versions));
    for (const QString &version : versions) {
        if (!board.saveBoardFile(fileOf(boardName, version)))
            qWarning() << "What was drawn on a picture can't be kept:" << boardName;
    }
}

QByteArray UnsavedBoards::find(const QString &boardName, const QString &version)
{
    return contentOf(fileOf(boardName, version));
}

QString UnsavedBoards::pictureBelow(const QString &boardName, const QString &version)
{
    const auto board = EdbFile::fromBytes(find(boardName, version));
    return board ? board->background.value(QLatin1String("url")).toString() : QString();
}

void UnsavedBoards::drop(const QString &boardName, const QString &version)
{
    const QString path = fileOf(boardName, version);
    if (const auto board = EdbFile::fromBytes(contentOf(path))) {
        for (const QJsonValue &other : board->background.value(VersionsKey).toArray())
            QFile::remove(fileOf(boardName, other.toString()));
    }
    QFile::remove(path);
}
