#pragma once

#include "message.h"

#include <QFile>

#include <vector>

// The memory of a class on disk, where the next relay finds it: also when the computer has been started anew.
class ClassJournal final
{
public:
    // Where members of all of this user's classes look for that of this name. Clears away old ones.
    static QString pathOf(const QString &name);

    // Only this user may read the file.
    explicit ClassJournal(const QString &path)
        : m_path(path)
    { }

    // What the relay before has written, if members may still want to come back to its class; else nothing.
    std::vector<Message> inherited() const;

    // Until one of these has failed, and then until the next replace().
    bool isWritten() const { return m_file.isOpen(); }
    qint64 size() const { return m_file.size(); }
    void append(const std::vector<Message> &messages); // ends with Message::Left: all have left
    void replace(const std::vector<Message> &messages);
    // Shows that the relay still lives. To be called every HeartbeatMs.
    void touch();
    static constexpr int HeartbeatMs = 10000;

private:
    const QString m_path;
    QFile m_file;
};
