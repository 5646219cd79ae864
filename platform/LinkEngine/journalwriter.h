#pragma once

#include "classjournal.h"

#include <QThread>

#include <atomic>

// Writes the journal of a class on a thread of its own: a disk that hangs holds no message up.
class JournalWriter final
{
public:
    explicit JournalWriter(const QString &path);
    ~JournalWriter(); // once all is written

    // False once the disk has refused something or fallen far behind, until the next replace().
    bool isWritten() const { return m_isWritten && !m_isBehind; }
    bool isLongerThan(qint64 size) const { return m_waiting == 0 && m_size > size; }

    void append(const std::vector<Message> &messages);
    void replace(const std::vector<Message> &messages);
    void touch();

private:
    template <typename Task>
    void add(const Task &task);

    QThread m_thread;
    QObject m_disk; // on that thread, as is all that the journal does
    ClassJournal m_journal;
    bool m_isBehind = false;
    std::atomic_int m_waiting{0};
    std::atomic_bool m_isWritten{true};
    std::atomic<qint64> m_size{0};
};
