/*
 * Hands each piece of journal work to an object on a thread of its own and returns at once.
 * Atomics bring the results back, and m_waiting counts the work not yet done.
 */
#include "journalwriter.h"

namespace {

constexpr int MostWaiting = 10000;

} // namespace

JournalWriter::JournalWriter(const QString &path)
    : m_journal(path)
{
    m_disk.moveToThread(&m_thread);
    m_thread.start();
}

JournalWriter::~JournalWriter()
{
    // Queued behind all other work, so the thread ends only when that is done.
    add([this] { m_thread.quit(); });
    m_thread.wait();
}

template <typename Task>
void JournalWriter::add(const Task &task)
{
    ++m_waiting;
    const auto run = [this, task] {
        task();
        m_isWritten = m_journal.isWritten();
        m_size = m_journal.size();
        // Counted down last: when isLongerThan() sees 0, m_size is already that of the last task.
        --m_waiting;
    };
    QMetaObject::invokeMethod(&m_disk, run, Qt::QueuedConnection);
}

void JournalWriter::append(const std::vector<Message> &messages)
{
    // Once one append is left out, the later ones must be as well, or the journal would have a
    // gap. Only replace(), which brings the whole content, can end this.
    m_isBehind = m_isBehind || m_waiting > MostWaiting;
    if (!m_isBehind)
        add([this, messages] { m_journal.append(messages); });
}

void JournalWriter::replace(const std::vector<Message> &messages)
{
    m_isBehind = m_waiting > MostWaiting;
    if (!m_isBehind)
        add([this, messages] { m_journal.replace(messages); });
}

void JournalWriter::touch()
{
    add([this] { m_journal.touch(); });
}
