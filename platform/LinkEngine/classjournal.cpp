#include "classjournal.h"

#include "messageheader.h"

#include <QDateTime>
#include <QFileInfo>

#include <cstdio>

#include <sys/stat.h>

namespace {

// Older ones belong to a lesson that has ended since, with everybody's programs.
constexpr qint64 FreshMs = 6 * ClassJournal::HeartbeatMs;

} // namespace

ClassJournal::ClassJournal(const QString &path)
    : m_path(path)
{ }

ClassJournal::~ClassJournal()
{
    QFile::remove(m_path);
}

std::vector<Message> ClassJournal::inherited() const
{
    std::vector<Message> messages;
    QFile file(m_path);
    const QDateTime written = QFileInfo(file).lastModified();
    if (!written.isValid() || written.msecsTo(QDateTime::currentDateTime()) > FreshMs
        || !file.open(QIODevice::ReadOnly))
        return messages;

    // The last one may be cut short.
    MessageHeader header;
    while (
        file.read(reinterpret_cast<char *>(&header), sizeof(header)) == sizeof(header) && header.isValid()) {
        const Message message{Message::Kind(header.kind), file.read(header.nameSize),
            file.read(header.dataSize), header.flags, header.uid, header.clientId, header.time,
            header.serial};
        if (message.name.size() != header.nameSize || message.data.size() != int(header.dataSize))
            break;
        messages.push_back(message);
    }
    return messages;
}

void ClassJournal::append(const std::vector<Message> &messages)
{
    if (!isWritten())
        return;
    for (const Message &message : messages) {
        const MessageHeader header(message);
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
