/*
 * Keeps files in one folder of the application data, under names made of a hash of owner and
 * subject, the owner, and a free rest, joined by dashes. path() builds such a name, and find()
 * uses the same form as a wildcard pattern, on which read() and drop() rest.
 */
#include "ownfiles.h"
#include "wholefile.h"

#include <KvoCoreEngine/coreengine.h>

#include <QCryptographicHash>
#include <QStandardPaths>

namespace {

QDir made(const QString &folder)
{
    const QDir data(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation));
    data.mkpath(folder);
    return QDir(data.filePath(folder));
}

QString startOf(const QString &subject)
{
    // The owner is digits only, so the line break keeps owner 1 with subject "23" apart from owner
    // 12 with subject "3".
    return OwnFiles::hash(OwnFiles::owner() + QLatin1Char('\n') + subject) + QLatin1Char('-');
}

} // namespace

OwnFiles::OwnFiles(const QString &folder)
    : m_folder(made(folder))
{ }

QString OwnFiles::owner()
{
    const KvoEngine::CoreEngine *engine = KvoEngine::CoreEngine::instance();
    const QString user = QString::number(engine->userId());
    if (engine->disk().isEmpty())
        return user;
    constexpr int Digits = 15; // of 64 bits
    // 15 hexadecimal digits are 60 bits, so the conversion can't overflow.
    return QString::number(
        hash(user + QLatin1Char('\n') + engine->disk()).left(Digits).toULongLong(nullptr, 16));
}

QString OwnFiles::hash(const QString &text)
{
    const QByteArray bytes = QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha256);
    // 32 hexadecimal digits keep 128 of the 256 bits.
    return QString::fromLatin1(bytes.toHex().left(32));
}

QString OwnFiles::path(const QString &subject, const QString &rest) const
{
    return m_folder.filePath(startOf(subject) + owner() + QLatin1Char('-') + rest);
}

QStringList OwnFiles::find(const QString &subject, const QString &rest) const
{
    QStringList paths;
    const QString name = startOf(subject) + owner() + QLatin1Char('-') + rest;
    // Wildcards in the rest apply: "*" finds all files of the subject.
    for (const QString &file : m_folder.entryList({name}, QDir::Files, QDir::Time))
        paths.append(m_folder.filePath(file));
    return paths;
}

QByteArray OwnFiles::read(const QString &subject, const QString &rest) const
{
    const QStringList found = find(subject, rest);
    return found.isEmpty() ? QByteArray() : WholeFile::read(found.first());
}

void OwnFiles::drop(const QString &subject, const QString &rest) const
{
    for (const QString &file : find(subject, rest))
        QFile::remove(file);
}
