#include "classjournal.h"

#include "messageheader.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>

#include <cstdio>

#include <sys/stat.h>

namespace {

// Since the relay's last sign of life. A member who has left may have pressed the wrong button. After a
// breakdown a line has to be mended, or a computer started anew.
constexpr qint64 LeftMs = 5 * 60 * 1000;
constexpr qint64 LostMs = 60 * 60 * 1000;
constexpr qint64 OldDays = 1;

// The journal may be from before the computer's last start.
qint64 beginningOfTime()
{
    return QDateTime::currentMSecsSinceEpoch() - Message::now();
}

qint64 ageOf(const QString &path)
{
    return QFileInfo(path).lastModified().msecsTo(QDateTime::currentDateTime());
}

} // namespace

QString ClassJournal::pathOf(const QString &name)
{
    const QString chosen = qEnvironmentVariable("XDG_STATE_HOME");
    const QString state = chosen.isEmpty() ? QDir::homePath() + QStringLiteral("/.local/state") : chosen;
    const QDir folder(state + QStringLiteral("/classroom"));
    folder.mkpath(QStringLiteral("."));
    for (const QFileInfo &journal : folder.entryInfoList({QStringLiteral("*.class*")}, QDir::Files)) {
        if (journal.lastModified().daysTo(QDateTime::currentDateTime()) > OldDays)
            QFile::remove(journal.filePath());
    }
    return folder.filePath(name + QStringLiteral(".class"));
}

std::vector<Message> ClassJournal::inherited() const
{
    std::vector<Message> messages;
    QFile file(m_path);
    if (ageOf(m_path) > LostMs || !file.open(QIODevice::ReadOnly))
        return messages;

    // The last one may be cut short.
    MessageHeader header;
    while (
        file.read(reinterpret_cast<char *>(&header), sizeof(header)) == sizeof(header) && header.isValid()) {
        const qint64 time = header.time == 0 ? 0 : header.time - beginningOfTime();
        const Message message{Message::Kind(header.kind), file.read(header.nameSize),
            file.read(header.dataSize), header.flags, header.uid, header.clientId, time, header.serial,
            header.keySize, header.statusChanges()};
        if (message.name.size() != header.nameSize || message.data.size() != int(header.dataSize))
            break;
        messages.push_back(message);
    }
    if (!messages.empty() && messages.back().kind == Message::Left && ageOf(m_path) > LeftMs)
        messages.clear();
    return messages;
}

void ClassJournal::append(const std::vector<Message> &messages)
{
    if (!isWritten())
        return;
    for (const Message &message : messages) {
        MessageHeader header(message);
        if (header.time != 0)
            header.time += beginningOfTime();
        m_file.write(reinterpret_cast<const char *>(&header), sizeof(header));
        m_file.write(message.name);
        m_file.write(message.data);
    }
    if (m_file.flush() && m_file.error() == QFile::NoError)
        return;
    qWarning("%s: %s", qPrintable(m_path), qPrintable(m_file.errorString()));
    m_file.close();
    QFile::remove(m_path); // half a memory is worse than none
}

// The old file is there until the new one is whole.
void ClassJournal::replace(const std::vector<Message> &messages)
{
    const QString next = m_path + QStringLiteral(".new");
    QFile::remove(next);
    m_file.close();
    m_file.setFileName(next);
    if (!m_file.open(QIODevice::WriteOnly | QIODevice::NewOnly))
        return;
    m_file.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
    append(messages);
    if (!isWritten() || std::rename(QFile::encodeName(next), QFile::encodeName(m_path)) != 0) {
        m_file.close();
        QFile::remove(next);
    }
}

void ClassJournal::touch()
{
    futimens(m_file.handle(), nullptr);
}
