#pragma once

#include "message.h"

#include <QFile>

#include <vector>

// The memory of a class on disk, where the next relay finds it when this one dies.
class ClassJournal final
{
public:
    // Only this user may read the file; it goes with this object.
    explicit ClassJournal(const QString &path);
    ~ClassJournal();

    // What a relay that has died just now had written; else nothing.
    std::vector<Message> inherited() const;

    // Until one of these has failed, and then until the next replace().
    bool isWritten() const { return m_file.isOpen(); }
    qint64 size() const { return m_file.size(); }
    void append(const std::vector<Message> &messages);
    void replace(const std::vector<Message> &messages);
    // Shows that the relay still lives. To be called every HeartbeatMs.
    void touch();
    static constexpr int HeartbeatMs = 10000;

private:
    const QString m_path;
    QFile m_file;
};
