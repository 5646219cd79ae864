#include "unsenttext.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>

#include <QCryptographicHash>
#include <QDir>
#include <QJsonDocument>
#include <QStandardPaths>

#include <filesystem>

UnsentText::UnsentText(const QString &name)
{
    const QDir folder(
        QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + QStringLiteral("/unsent"));
    folder.mkpath(QStringLiteral("."));
    const QString owner = QString::number(KvoEngine::CoreEngine::instance()->userId());
    const QString start = QString::fromLatin1(
        QCryptographicHash::hash((owner + QLatin1Char('\n') + name).toUtf8(), QCryptographicHash::Sha256)
            .toHex()
            .left(32));
    const QStringList names{start + QStringLiteral("-*.json")};
    for (const QString &left : folder.entryList(names, QDir::Files, QDir::Time)) { // the newest first
        m_path = folder.filePath(left);
        lock();
        if (m_lock)
            return;
    }
    m_path = folder.filePath(start + QLatin1Char('-') + KvoBaseUtils::createUuid() + QStringLiteral(".json"));
}

void UnsentText::lock()
{
    m_lock = std::make_unique<ProgramLock>(m_path + QStringLiteral(".lock"));
    if (!m_lock->isHeld())
        m_lock.reset();
}

QJsonObject UnsentText::read() const
{
    return m_lock ? QJsonDocument::fromJson(WholeFile::read(m_path)).object() : QJsonObject();
}

// With each letter: the system writes it to the disk when it has time.
bool UnsentText::keep(const QJsonObject &text)
{
    if (text.isEmpty()) {
        if (m_lock)
            QFile::remove(m_path);
        m_lock.reset();
        return true;
    }
    if (!m_lock)
        lock();
    const QByteArray bytes = QJsonDocument(text).toJson(QJsonDocument::Compact);
    QFile next(m_path + QStringLiteral(".new"));
    if (!next.open(QIODevice::WriteOnly) || next.write(bytes) != bytes.size() || !next.flush())
        return false;
    next.close();
    std::error_code error;
    std::filesystem::rename(next.fileName().toStdU16String(), m_path.toStdU16String(), error);
    return !error;
}
